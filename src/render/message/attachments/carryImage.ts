import type { DragEvent } from 'react';
import { dataUrlToFile } from '../../../foundation/attachments/dataUrl';
import type { Attachment } from '../../../foundation/records/attachment';

/**
 * Lets the user drag an image into another program with its own name and in its full size. By default, the browser
 * offers the shown image as "download.png". An image that isn't loaded yet can only be dragged like that.
 */
export function carryImage({ dataTransfer }: DragEvent, { url, fileName }: Pick<Attachment, 'url' | 'fileName'>): void {
  if (!url.startsWith('data:') || !fileName.includes('.')) return;
  dataTransfer.items.clear();
  dataTransfer.items.add(dataUrlToFile(url, fileName));
}
