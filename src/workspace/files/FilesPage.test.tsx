/*
 * Renders the files page against a mocked API to check that a failed request for the next page
 * isn't repeated on its own.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import '../../theme/global.css';
import { filesApi, type LibraryFile } from '../../foundation/api/filesApi';
import { FilesPage } from './FilesPage';

test('if the next page of files cannot be loaded, it is not requested again automatically', async () => {
  const file = { id: 'a', file_name: 'a.txt', mime_type: '', file_size: 1, created_at: '2026-03-05T09:00:00Z' };
  // The default answer is a failure. The single successful answer queued below is used up first,
  // by the first page.
  const list = vi.spyOn(filesApi, 'list').mockResolvedValue({ success: false, error: { code: '', message: '' } });
  const items = [file as LibraryFile];
  list.mockResolvedValueOnce({ success: true, data: { items, has_more: true, next_cursor: 'next' } });
  await render(<FilesPage />);
  // The second call is the failing one for the next page.
  await vi.waitFor(() => expect(list).toHaveBeenCalledTimes(2));
  // Each rendered frame could trigger another request.
  for (let frame = 0; frame < 10; frame += 1) await new Promise(requestAnimationFrame);
  expect(list).toHaveBeenCalledTimes(2);
});
