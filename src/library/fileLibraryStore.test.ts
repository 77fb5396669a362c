import { expect, test, vi } from 'vitest';
import { filesApi } from '../foundation/api/filesApi';
import { uploadsApi } from '../foundation/api/uploadsApi';
import { useFileLibraryStore } from './fileLibraryStore';

test('a file stays deleted if the list from before the deletion arrives late', async () => {
  const listOf = (...keys: string[]) =>
    ({ success: true, data: { items: keys.map((s3_key) => ({ s3_key })), has_more: false } }) as never;
  vi.spyOn(filesApi, 'storage').mockResolvedValue({ success: true, data: {} } as never);
  const list = vi.spyOn(filesApi, 'list').mockResolvedValue(listOf('report', 'photo'));
  const { loadFirst, deleteFile } = useFileLibraryStore.getState();
  await loadFirst();

  let answer = () => {};
  list.mockImplementationOnce(() => new Promise((resolve) => (answer = () => resolve(listOf('report', 'photo')))));
  const opened = loadFirst(); // as each time the page opens
  vi.spyOn(uploadsApi, 'delete').mockResolvedValue({ success: true } as never);
  const deleted = deleteFile('report');
  answer();
  await Promise.all([opened, deleted]);
  expect(useFileLibraryStore.getState().items.map((item) => item.s3_key)).toEqual(['photo']);
});
