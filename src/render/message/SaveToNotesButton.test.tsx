/*
 * Follows NotesButton in a browser from a failed save through a successful one to the opened note,
 * with a mocked storage.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { useChatStore } from '../../chat/chatStore';
import { lastToast } from '../../foundation/lastToast.testing';
import { SAMPLE_CONVERSATION_ID, sampleMessage } from './gallery/sampleMessages';
import { NotesButton } from './SaveToNotesButton';

test('a reply is saved as a note that the toast can open, and a failed attempt can be repeated', async () => {
  const reply = sampleMessage({ id: 'a', content: 'Because.' });
  const question = sampleMessage({ id: 'q', role: 'user', content: 'Why?' });
  // The store needs both messages, because the button reads the conversation from there when it is
  // clicked.
  useChatStore.setState({ messagesMap: { [SAMPLE_CONVERSATION_ID]: [question, reply] } });
  // Rejects the first call alone; later calls get the result set on the next line.
  const captureMarkdownNote = vi.fn().mockRejectedValueOnce(new Error('locked'));
  captureMarkdownNote.mockResolvedValue({ noteId: 'n', status: 'created' });
  const openNote = vi.fn();
  // The button logs the error it catches, which would otherwise clutter the test output.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const screen = await render(<NotesButton message={reply} notes={{ captureMarkdownNote, openNote }} />);

  await screen.getByRole('button', { name: 'Save to Notes' }).click();
  await vi.waitFor(() => expect(lastToast()?.variant).toBe('error'));
  await screen.getByRole('button', { name: 'Save to Notes' }).click();
  await expect.element(screen.getByRole('button', { name: 'Saved to Notes' })).toBeInTheDocument();
  lastToast()?.action?.onClick();
  expect(openNote).toHaveBeenCalledWith('n');
  expect(useChatStore.getState().chatView).toBe('notes');
});
