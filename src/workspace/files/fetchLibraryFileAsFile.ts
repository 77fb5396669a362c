/*
 * Downloads a library file into a File object, using the response's type if the library has none,
 * and throws on an HTTP error status.
 */
import { fetchInTime } from '../../foundation/api/fetchInTime';
import type { LibraryFile } from '../../foundation/api/filesApi';

export async function fetchLibraryFileAsFile({ url, file_name, mime_type }: LibraryFile): Promise<File> {
  const reply = await fetchInTime(url);
  if (!reply.ok) throw new Error(`library fetch failed: ${reply.status}`);
  const content = await reply.blob();
  return new File([content], file_name, { type: mime_type || content.type });
}
