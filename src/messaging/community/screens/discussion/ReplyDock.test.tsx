import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { CommunityBootstrap, CommunityDiscussion } from '../../../../foundation/api/communityApi';
import { useCommunityStore } from '../../communityStore';
import { ReplyDock } from './ReplyDock';

test('the list of people handles keys only while a mention is being written', async () => {
  const createReply = vi.fn(async () => null);
  const bootstrap = { capabilities: { ai: { enabled: true } } } as CommunityBootstrap;
  useCommunityStore.setState({ bootstrap, createReply });
  const discussion = { id: 'd', viewer_is_member: true } as CommunityDiscussion;
  const { getByRole } = await render(<ReplyDock discussion={discussion} />);
  const field = getByRole('textbox');
  await field.fill('Why, @quor');
  await userEvent.keyboard('{Enter}');
  await expect.element(field).toHaveValue('Why, @Quorvanel ');

  await field.fill('Why, @quorvanel');
  await userEvent.keyboard('{Shift>}{Enter}{/Shift}');
  await expect.element(field).toHaveValue('Why, @quorvanel\n');
  await field.fill('Why, @quorvanel');
  await userEvent.keyboard('{Home}{Enter}');
  expect(createReply).toHaveBeenCalledWith(expect.objectContaining({ body: 'Why, @quorvanel' }));
  // The reply wasn't sent, so the text stays.
  await expect.element(field).toHaveValue('Why, @quorvanel');
});
