import type { DragEvent } from 'react';
import { isStoredFileUrl } from '../../../../common/storedFileUrl';
import { dataUrlToFile } from '../../../foundation/attachments/dataUrl';
import type { Attachment } from '../../../foundation/records/attachment';

/**
 * Lets the user drag an image into another program with its own name and in its full size. By default, the browser
 * offers the shown image as "download.png". An image that isn't on this device can only be dragged like that.
 */
export function carryImage({ dataTransfer }: DragEvent, { url, fileName }: Pick<Attachment, 'url' | 'fileName'>): void {
  if (!fileName.includes('.')) return;
  const file = url.startsWith('data:') ? dataUrlToFile(url, fileName) : readStoredFile(url, fileName);
  if (!file) return;
  dataTransfer.items.clear();
  dataTransfer.items.add(file);
}

/** Blocks the page for a moment, because the file can only be added during the event. */
function readStoredFile(url: string, fileName: string): File | null {
  if (!isStoredFileUrl(url)) return null;
  const request = new XMLHttpRequest();
  request.open('GET', url, false);
  // Such a request can only return text. With this encoding, the low byte of each character is a byte of the file.
  request.overrideMimeType('text/plain; charset=x-user-defined');
  try {
    request.send();
  } catch {
    return null;
  }
  if (request.status !== 200) return null;
  const text = request.responseText;
  const bytes = new Uint8Array(text.length);
  for (let index = 0; index < text.length; index++) bytes[index] = text.charCodeAt(index);
  return new File([bytes], fileName, { type: request.getResponseHeader('content-type') ?? '' });
}
