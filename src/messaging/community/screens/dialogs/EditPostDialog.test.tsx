/*
 * Runs the edit and publish dialogs in a real browser with store actions whose promises the test
 * settles by hand. Holding an answer back makes it possible to cancel, reopen and type during a
 * request, and then to see that the late answer neither closes the newer dialog nor wipes its
 * text.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { CommunityDiscussion, CommunityReply } from '../../../../foundation/api/communityApi';
import { pause } from '../../../../foundation/async/pause';
import type { CommunityStore } from '../../communityState';
import { useCommunityStore } from '../../communityStore';
import { openCommunityDialog, useCommunityScreen } from '../communityScreen';
import { CommunityDialogs } from './CommunityDialogs';
import '../../../../theme/global.css';

/**
 * The text doubles as the id, so a later check can tell which post is being edited.
 */
const edit = (body: string) =>
  openCommunityDialog({ name: 'edit', kind: 'reply', post: { id: body, body } as CommunityReply });

/**
 * Clicks near the backdrop's corner, since the default click in the middle would land on the
 * dialog.
 */
const pressOutside = () =>
  page.elementLocator(document.querySelector('.qv-backdrop') as Element).click({ position: { x: 5, y: 5 } });

test('a click outside the dialog and the response to an earlier edit keep what is being written', async () => {
  // Replaced by the real resolver at once, as a promise runs its executor synchronously.
  let answer = (_isSaved: boolean) => {};
  const saved = new Promise<boolean>((resolve) => {
    answer = resolve;
  });
  useCommunityStore.setState({ updateReply: () => saved });
  const { getByRole } = await render(<CommunityDialogs />);
  const field = getByRole('textbox');
  edit('First');
  await field.fill('First, but better');
  await pressOutside();
  await expect.element(field).toHaveValue('First, but better');

  await getByRole('button', { name: 'Save' }).click();
  // The save is still unanswered at this point, and cancelling has to work regardless.
  await getByRole('button', { name: 'Cancel' }).click();
  await expect.element(field).not.toBeInTheDocument();
  edit('Second');
  await expect.element(field).toHaveValue('Second');
  answer(true);
  // Lets the handlers of the settled promise run. Without it the check below could pass before
  // they had a chance to close anything.
  await pause(0);
  expect(useCommunityScreen.getState().dialog).toMatchObject({ post: { id: 'Second' } });
});

test('a post can be cancelled while it is being sent, and what is written then is kept', async () => {
  let answer = (_discussion: CommunityDiscussion) => {};
  const created = new Promise<CommunityDiscussion>((resolve) => {
    answer = resolve;
  });
  const createDiscussion = vi.fn<CommunityStore['createDiscussion']>(() => created);
  useCommunityStore.setState({ createDiscussion });
  const { getByRole } = await render(<CommunityDialogs />);
  const begin = () => openCommunityDialog({ name: 'publish', spaceId: null });
  begin();
  await getByRole('textbox').first().fill('Salt');
  await getByRole('button', { name: 'Post' }).click();
  // Clicking outside must not abandon the post, so `isWanted` is still true afterwards.
  await pressOutside();
  const isWanted = createDiscussion.mock.lastCall?.[0].isWanted;
  expect(isWanted?.()).toBe(true);
  await getByRole('button', { name: 'Cancel' }).click();
  begin();
  // The reopened dialog has equal contents but is a new object, so the first request no longer
  // counts as wanted.
  expect(isWanted?.()).toBe(false);
  const body = getByRole('textbox').nth(1);
  // Typing replaces the draft object in the screen store, and that is how the first request
  // notices that it may not clear the text.
  await body.fill('Three paragraphs more');
  answer({ id: 'd1' } as CommunityDiscussion);
  await pause(50);
  await expect.element(body).toHaveValue('Three paragraphs more');
});
