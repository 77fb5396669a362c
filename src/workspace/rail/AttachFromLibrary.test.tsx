/*
 * Checks that files from the library reach the composer only if the conversation they were picked
 * for is still open when they arrive.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { useChatStore } from '../../chat/chatStore';
import { filesApi } from '../../foundation/api/filesApi';
import { useToastStore } from '../../foundation/toastStore';
import { AttachFromLibrary } from './AttachFromLibrary';

test.each([
  { selectedLater: 'c1', attached: 1 },
  { selectedLater: 'c2', attached: 0 },
])('files for c1 are attached $attached times while $selectedLater is open', async ({ selectedLater, attached }) => {
  const file = { id: 'f1', url: '/f1', file_name: 'a.txt', mime_type: 'text/plain', file_size: 1, created_at: '' };
  vi.spyOn(filesApi, 'list').mockResolvedValue({ success: true, data: { items: [file] } } as never);
  // Switches the conversation during the download, which is the moment that matters: after the
  // pick, but before the files are handed over.
  vi.spyOn(window, 'fetch').mockImplementation(async () => {
    useChatStore.setState({ selectedConversationId: selectedLater });
    return new Response('text');
  });
  const showToast = vi.spyOn(useToastStore.getState(), 'show');
  const onAttach = vi.fn();
  window.addEventListener('qv:composer-attach-files', onAttach, { once: true });

  useChatStore.setState({ selectedConversationId: 'c1' });
  const screen = await render(<AttachFromLibrary onClose={() => {}} />);
  await screen.getByRole('button', { name: 'a.txt' }).click();
  await screen.getByRole('button', { name: 'Attach (1)' }).click();
  // Either the event or an error message ends the wait. With c2 open, the file is dropped, and the
  // message appears instead.
  await expect.poll(() => onAttach.mock.calls.length + showToast.mock.calls.length).toBe(1);
  expect(onAttach).toHaveBeenCalledTimes(attached);
  // With c2 the event never comes, so the listener is still there and must be removed by hand.
  window.removeEventListener('qv:composer-attach-files', onAttach);
});
