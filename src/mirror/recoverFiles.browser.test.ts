/*
 * Checks `recoverFiles` with a message and its copy in another conversation, whose attachments
 * have all lost their URLs. Kept copies are read back, shown in both conversations through the
 * chat store, and stored for the message that was passed in.
 */
import { expect, test, vi } from 'vitest';
import { useChatStore } from '../chat/chatStore';
import { newMessage } from '../chat/messageRecords';
import { keepAttachedFile } from '../foundation/attachments/attachedFiles';
import { dbService } from '../persistence/dbService';
import { isMessagePersisted, markMessagesPersisted } from './persistMessages';
import { recoverFiles } from './recoverFiles';

test('files that were not stored before a crash are shown and stored again, also in a branch', async () => {
  const stored = vi.spyOn(dbService.messages, 'storeFilePart').mockResolvedValue(undefined);
  const facts = { fileName: 'a', sizeBytes: 3, url: '', thumbnailBase64: null };
  const files = [
    { ...facts, id: 'text', mimeType: 'text/plain' },
    { ...facts, id: 'picture', mimeType: 'image/png' },
    { ...facts, id: 'lost', mimeType: 'image/png' },
  ];
  // Only the first two files get a kept copy, so `lost` must keep its empty URL.
  for (const { id, mimeType } of files.slice(0, 2)) await keepAttachedFile(id, new Blob(['abc'], { type: mimeType }));
  // Both messages have files with the same ids, which is how the copy's files are found.
  const [question, copy] = ['source', 'branch'].map((conversationId) =>
    newMessage({ role: 'user', content: 'Look', createdAt: '', conversationId, attachments: structuredClone(files) }),
  );
  if (!question || !copy) throw new Error('No messages');
  // Without this, neither message would count as written, and the check below couldn't tell them
  // apart.
  markMessagesPersisted([question, copy]);
  useChatStore.setState({ messagesMap: { source: [question], branch: [copy] } });

  await recoverFiles([question]);
  const { source, branch } = useChatStore.getState().messagesMap;
  // Models can't read a `blob:` URL, but they get images.
  const urls = [expect.stringMatching(/^blob:/), 'data:image/png;base64,YWJj', ''];
  expect(source?.[0]?.attachments.map(({ url }) => url)).toEqual(urls);
  expect(branch?.[0]?.attachments.map(({ url }) => url)).toEqual(urls);
  // The branch is written again, together with its files.
  expect([source, branch].map((messages) => isMessagePersisted(messages?.[0] as never))).toEqual([true, false]);
  // Storing goes on after `recoverFiles` returns. Only the source's files are stored here, and
  // `lost` has no content to store.
  await vi.waitFor(() => expect(stored.mock.calls.map(([{ fileId }]) => fileId)).toEqual(['text', 'picture']));
});
