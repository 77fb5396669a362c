/*
 * Returns an attachment's bytes, decoding data URLs directly and fetching others.
 */
import { fetchInTime } from '../../../foundation/api/fetchInTime';
import { dataUrlToBytes } from '../../../foundation/attachments/dataUrl';

export async function readAttachmentBytes(url: string): Promise<Uint8Array<ArrayBuffer>> {
  if (url.startsWith('data:')) return dataUrlToBytes(url);
  const response = await fetchInTime(url);
  // Otherwise the body of an error response would pass for the file.
  if (!response.ok) throw new Error(`The attachment could not be read: ${response.status}`);
  return new Uint8Array(await response.arrayBuffer());
}
