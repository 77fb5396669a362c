/*
 * Checks that the request for a link matches the check marks on screen, even if the user clicks on
 * while it is being prepared. Sync is mocked, so the test decides when that phase ends.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { useChatStore } from '../../chat/chatStore';
import { sharesApi } from '../../foundation/api/sharesApi';
import { hasUnsyncedMessages } from '../../sync/unsyncedIds';
import { ShareLinkModal } from './ShareLinkModal';
import { useShareLinkStore } from './shareLinkStore';

vi.mock(import('../../foundation/device/runtime'), async (original) => ({
  ...(await original()),
  // Makes the code under test take its desktop path.
  isDesktopApp: () => true,
}));
vi.mock(import('../../sync/cloudSync'), async (original) => ({ ...(await original()), forceSync: async () => {} }));
vi.mock(import('../../sync/unsyncedIds'), async (original) => ({
  ...(await original()),
  hasUnsyncedMessages: vi.fn(),
}));

// One message is deselected, creation starts, and another row is clicked while the sync check is
// still pending.
test('the link contains exactly the messages that are shown as chosen while it is being created', async () => {
  const chat = useChatStore.getState();
  const id = chat.addUserMessageOnly('A recipe');
  for (const text of ['My address', 'Another recipe']) chat.addUserMessageOnly(text);
  // Never resolves, so the form stays open and only the arguments of the call matter.
  const create = vi.spyOn(sharesApi, 'create').mockReturnValue(new Promise(() => {}));
  let finishUpload = (_isUnsynced: boolean) => {};
  // The promise's callback runs at once, so finishUpload is already the real resolve function when
  // this line is done.
  vi.mocked(hasUnsyncedMessages).mockReturnValue(new Promise((resolve) => (finishUpload = resolve)));

  const { getByRole } = await render(<ShareLinkModal />);
  useShareLinkStore.getState().openShareModal(id);
  await getByRole('radio', { name: 'Select messages' }).click({ force: true });
  const row = (name: string) => getByRole('checkbox', { name, exact: true });
  await row('Another recipe').click();
  await getByRole('button', { name: 'Create public link' }).click();
  await row('My address').click({ force: true });
  const messages = useChatStore.getState().messagesMap[id] ?? [];
  // The expected ids come from the rendered check marks, not from a fixed list, so the test
  // compares the request with what the user sees.
  const shownIds = messages.filter(({ content }) => row(content).element().ariaChecked === 'true').map((it) => it.id);
  finishUpload(false);
  await expect.poll(() => create.mock.lastCall?.[0].message_ids).toEqual(shownIds);
});
