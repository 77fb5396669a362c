/*
 * Checks that the desktop app gets the bytes and the name of a library file, and that its URL
 * isn't opened in a window.
 */
import { expect, test, vi } from 'vitest';
import type { LibraryFile } from '../../foundation/api/filesApi';
import { openLibraryFile } from './openLibraryFile';

test('a library file is opened with its content, not with its URL', async () => {
  const openFile = vi.fn().mockResolvedValue({ success: true });
  vi.stubGlobal('desktopBridge', { openFile });
  // Answers any URL with the same text, so nothing has to listen at the address below.
  vi.stubGlobal('fetch', async () => new Response('Bread, salt'));
  const openWindow = vi.spyOn(window, 'open').mockReturnValue(null);
  const file = { file_name: 'list.txt', mime_type: 'text/plain', url: 'http://127.0.0.1:8080/files/secret' };
  await openLibraryFile(file as LibraryFile);
  expect(openFile).toHaveBeenCalledWith(new TextEncoder().encode('Bread, salt'), 'list.txt');
  expect(openWindow).not.toHaveBeenCalled();
});
