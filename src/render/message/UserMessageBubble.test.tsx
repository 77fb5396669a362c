/*
 * Tests in a browser how MessageBubble shows questions and system lines, and how attached files
 * open. Most cases render a question and then check its layout, the clipboard calls or the
 * openArtifact of the chat store. The global stylesheet is imported because some checks compare
 * sizes in pixels. The cases share one chat store, and mocks stand in for the clipboard, the
 * network and the desktop bridge where a case needs them.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import '../../theme/global.css';
import type { OpenArtifact } from '../../chat/chatState';
import { useChatStore } from '../../chat/chatStore';
import { openAttachment } from './attachments/openAttachment';
import { sampleMessage } from './gallery/sampleMessages';
import { MessageBubble } from './MessageBubble';

/**
 * The facts are spread last, so they can add attachments or pasted blocks and would also override
 * the role and content.
 */
const question = (content: string, facts = {}) => (
  <MessageBubble message={sampleMessage({ role: 'user', content, ...facts })} />
);

test('a long question is cut off until it is expanded', async () => {
  // One word of 400 letters must not get the button, while 'a ' repeated 400 times, which is 800
  // characters, must.
  const screen = await render(question('a'.repeat(400)));
  expect(screen.getByRole('button', { name: 'Show more' }).query()).toBeNull();
  await screen.rerender(question('a '.repeat(400)));
  const bubble = screen.container.querySelector('.qv-user-bubble');
  // The cut is exact: 160 px when collapsed, more when expanded, and 160 px again afterwards.
  expect(bubble?.clientHeight).toBe(160);
  await screen.getByRole('button', { name: 'Show more' }).click();
  expect(bubble?.clientHeight).toBeGreaterThan(160);
  await screen.getByRole('button', { name: 'Show less' }).click();
  expect(bubble?.clientHeight).toBe(160);
});

test('the copy button copies the selected text of a question, or else all of it', async () => {
  const writeText = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue();
  const screen = await render(question('Some words'));
  // The label changes for a moment after copying.
  const copy = screen.getByRole('button', { name: /^(Copy|Copied!)$/ });
  // The position near the top left corner makes the double click hit the first word, so that
  // 'Some' is selected and 'words' isn't.
  await screen.getByText('Some words').dblClick({ position: { x: 5, y: 5 } });
  await copy.click();
  // Trimmed, because on some platforms a double click also selects the space after the word.
  expect(writeText.mock.lastCall?.[0].trim()).toBe('Some');
  document.getSelection()?.removeAllRanges();
  await copy.click();
  expect(writeText).toHaveBeenLastCalledWith('Some words');
});

test('an image of unknown size determines the size of its tile', async () => {
  // The attachment has no dimensions, so the tile must take them from the loaded picture: 400 by
  // 100 becomes 192 by 48, which keeps the ratio of 4 to 1.
  const canvas = Object.assign(document.createElement('canvas'), { width: 400, height: 100 });
  const picture = { id: 'p', fileName: 'p.png', mimeType: 'image/png', sizeBytes: 3, thumbnailBase64: null };
  const screen = await render(question('', { attachments: [{ ...picture, url: canvas.toDataURL() }] }));
  const tile = screen.getByRole('button', { name: 'p.png' });
  // Polled, since the size is known only after the picture has loaded.
  await expect.poll(() => [tile.element().clientWidth, tile.element().clientHeight]).toEqual([192, 48]);
});

test('pasted text is a chip next to the typed text', async () => {
  // The range from 0 to 6 covers 'pasted', so the bubble must keep 'typed' without the blank line
  // between them.
  const block = { id: 'b', lineCount: 1, charCount: 6, language: 'Text', start: 0, end: 6 };
  const screen = await render(question('pasted\n\ntyped', { pastedBlocks: [block] }));
  expect(screen.container.querySelector('.qv-user-bubble')?.textContent).toBe('typed');
  // With nothing typed beside the pasted block, there must be no bubble at all.
  await screen.rerender(question('pasted', { pastedBlocks: [block] }));
  expect(screen.container.querySelector('.qv-user-bubble')).toBeNull();
});

test('attached files open in the panel or leave the app without a fetch of their data URL', async () => {
  // The temporary path returned here is the one that must reach showItemInFolder later, as the
  // file is copied to disk before it is shown.
  const copyFileToClipboard = vi.fn().mockResolvedValue({ success: true, tempPath: '/tmp/notes.md' });
  const showItemInFolder = vi.fn().mockResolvedValue(undefined);
  vi.stubGlobal('desktopBridge', { copyFileToClipboard, showItemInFolder, getPlatform: () => 'linux' });
  // Every fetch is rejected, so the file can open only if its data URL is decoded without one.
  vi.stubGlobal('fetch', () => Promise.reject(new Error('refused by the content policy')));
  const url = `data:text/markdown;base64,${btoa('# Hi')}`;
  const file = { id: 'f', fileName: 'notes.md', mimeType: 'text/markdown', sizeBytes: 4, url, thumbnailBase64: null };
  const screen = await render(question('', { attachments: [file] }));
  const tile = screen.getByRole('button', { name: 'notes.md' });

  await tile.click();
  await vi.waitFor(() =>
    expect(useChatStore.getState().openArtifact).toMatchObject({
      type: 'markdown',
      content: '# Hi',
      title: 'notes.md',
    }),
  );
  await tile.click({ button: 'right' });
  await screen.getByRole('menuitem', { name: 'Show in File Manager' }).click();
  await vi.waitFor(() => expect(showItemInFolder).toHaveBeenCalledWith('/tmp/notes.md'));

  // From here on copying fails. The menu must close all the same, and the failure must be logged
  // as a warning.
  copyFileToClipboard.mockResolvedValue({ success: false, error: 'Disk full' });
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  await tile.click({ button: 'right' });
  await screen.getByRole('menuitem', { name: 'Copy' }).click();
  await expect.element(screen.getByRole('menuitem', { name: 'Copy' })).not.toBeInTheDocument();
  expect(console.warn).toHaveBeenCalled();
});

test('a file that is slow to load does not replace one that was opened after it', async () => {
  // Replaced at once by the resolver below, because a promise runs its executor synchronously. The
  // test can then end the slow download when it chooses.
  let finishReading = (_: Response) => {};
  const slowly = new Promise<Response>((resolve) => {
    finishReading = resolve;
  });
  vi.stubGlobal('fetch', () => slowly);
  const file = { mimeType: 'text/plain', sizeBytes: 4, thumbnailBase64: null };
  const slow = { ...file, id: 's', fileName: 'slow.txt', url: 'https://files.example/slow.txt' };
  // A data URL is read without the stubbed fetch, so this file opens while the other one is still
  // waiting.
  const fast = { ...file, id: 'f', fileName: 'fast.txt', url: 'data:text/plain,fast' };
  const screen = await render(question('', { attachments: [slow, fast] }));
  await screen.getByRole('button', { name: 'slow.txt' }).click();
  await screen.getByRole('button', { name: 'fast.txt' }).click();
  await expect.poll(() => useChatStore.getState().openArtifact?.title).toBe('fast.txt');
  // The slow file arrives only now, after the fast one is already open.
  finishReading({ ok: true, arrayBuffer: async () => new ArrayBuffer(4) } as Response);
  // A timeout runs after the promise callbacks that are already queued. Without it, the check
  // could pass before the late file had a chance to replace the open one.
  await new Promise((resolve) => setTimeout(resolve));
  expect(useChatStore.getState().openArtifact?.title).toBe('fast.txt');
});

test('a file that is slow to load does not open a panel that was closed after the click', async () => {
  const { setOpenArtifact } = useChatStore.getState();
  const file = { id: 'n', fileName: 'notes.txt', mimeType: 'text/plain', sizeBytes: 4, thumbnailBase64: null };
  // A panel has to be open first, so that closing it is a change that happens while the file
  // loads.
  setOpenArtifact({ id: 'code' } as OpenArtifact);
  // Not awaited yet, because the panel must close between the start and the end of loading.
  const opening = openAttachment({ ...file, url: 'data:text/plain,note' }, sampleMessage({}));
  setOpenArtifact(null);
  await opening;
  expect(useChatStore.getState().openArtifact).toBeNull();
});

test('a line between messages leads to the conversation before the branch', async () => {
  const selectConversation = vi.spyOn(useChatStore.getState(), 'selectConversation').mockImplementation(() => {});
  useChatStore.setState({ selectConversation });
  const marker = (content: string) => (
    <MessageBubble message={sampleMessage({ role: 'system', content, modelId: null })} />
  );
  const screen = await render(marker('__branch__{"sourceId":"c1","sourceTitle":"Tea"}'));
  await screen.getByRole('button', { name: 'Tea' }).click();
  expect(selectConversation).toHaveBeenCalledWith('c1');
  await screen.rerender(marker('Switched to Grok 4.6'));
  // The space between the label and the name isn't part of the text, hence 'to' directly before
  // the name.
  expect(screen.container.textContent).toBe('Switched toGrok 4.6');
});
