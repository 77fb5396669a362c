import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { CommunityReply } from '../../../../foundation/api/communityApi';
import { pause } from '../../../../foundation/async/pause';
import { useCommunityStore } from '../../communityStore';
import { openCommunityDialog, useCommunityScreen } from '../communityScreen';
import { CommunityDialogs } from './CommunityDialogs';
import '../../../../theme/global.css';

const edit = (body: string) =>
  openCommunityDialog({ name: 'edit', kind: 'reply', post: { id: body, body } as CommunityReply });

test('a click outside the dialog and the response to an earlier edit keep what is being written', async () => {
  let answer = (_isSaved: boolean) => {};
  const saved = new Promise<boolean>((resolve) => {
    answer = resolve;
  });
  useCommunityStore.setState({ updateReply: () => saved });
  const { getByRole } = await render(<CommunityDialogs />);
  const field = getByRole('textbox');
  edit('First');
  await field.fill('First, but better');
  await page.elementLocator(document.querySelector('.qv-backdrop') as Element).click({ position: { x: 5, y: 5 } });
  await expect.element(field).toHaveValue('First, but better');

  await getByRole('button', { name: 'Save' }).click();
  await getByRole('button', { name: 'Cancel' }).click();
  await expect.element(field).not.toBeInTheDocument();
  edit('Second');
  await expect.element(field).toHaveValue('Second');
  answer(true);
  await pause(0);
  expect(useCommunityScreen.getState().dialog).toMatchObject({ post: { id: 'Second' } });
});
