/*
 * Checks the library picker in a browser with a mocked API: which files it offers, what it returns
 * and in which order, and what it shows after a failed request. Also checks the size format at its
 * limits.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import '../../theme/global.css';
import { filesApi, type LibraryFile } from '../../foundation/api/filesApi';
import { formatLibraryFileSize, LibraryFilePickerModal } from './LibraryFilePickerModal';

/**
 * The name doubles as the ID, so names have to be unique within a test.
 */
const file = (name: string, size: number) =>
  ({ id: name, file_name: name, mime_type: '', file_size: size, created_at: '2026-03-05T09:00:00Z' }) as LibraryFile;

test('the picked files are returned in the order of the library', async () => {
  // The last file is above the limit of accept below, so it must not be offered.
  const items = [file('a.txt', 1536), file('b.txt', 10), file('huge.bin', 9e9)];
  vi.spyOn(filesApi, 'list').mockResolvedValue({ success: true, data: { items, has_more: false, next_cursor: null } });
  const onPick = vi.fn();
  const onClose = vi.fn();
  const screen = await render(
    <LibraryFilePickerModal
      title="Add files"
      confirmLabel="Attach"
      accept={({ file_size }) => file_size < 1e9}
      onPick={onPick}
      onClose={onClose}
    />,
  );
  await expect.element(screen.getByRole('button', { name: 'Attach' })).toBeDisabled();
  // Clicked in the reverse of the library's order, so that returning them in click order would
  // fail the test.
  await screen.getByRole('button', { name: /b.txt/ }).click();
  await screen.getByRole('button', { name: /a.txt/ }).click();
  await expect.element(screen.getByRole('button', { name: /huge.bin/ })).not.toBeInTheDocument();
  await screen.getByRole('button', { name: 'Attach (2)' }).click();
  expect(onPick).toHaveBeenCalledExactlyOnceWith(items.slice(0, 2));
  expect(onClose).toHaveBeenCalledOnce();
});

test('a library that cannot be loaded shows an error', async () => {
  vi.spyOn(filesApi, 'list').mockResolvedValue({ success: false, error: { code: 'NETWORK_ERROR', message: 'No way' } });
  const screen = await render(<LibraryFilePickerModal title="" confirmLabel="" onPick={vi.fn()} onClose={vi.fn()} />);
  await expect.element(screen.getByText("Couldn't load the File Library. Try again.")).toBeVisible();
});

// 1023 is the last value in bytes. The decimal is dropped from 100 on, and GB is the largest unit,
// so 5 * 1024 GB isn't shown in TB.
test.each([
  [1023, '1023 B'],
  [1024, '1.0 KB'],
  [100 * 1024, '100 KB'],
  [5 * 1024 ** 4, '5120 GB'],
])('%d bytes are shown as %s', (bytes, text) => {
  expect(formatLibraryFileSize(bytes)).toBe(text);
});
