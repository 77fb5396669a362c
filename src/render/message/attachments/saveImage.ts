import { openExternalLink } from '../../../foundation/device/runtime';
import type { Attachment } from '../../../foundation/records/attachment';
import { downloadFile } from '../downloadFile';
import { readAttachmentBytes } from './readAttachmentBytes';

const DEFAULT_FILE_NAME = 'generated-image.png';

/**
 * Asks where to save an image. The host's dialog accepts only PNG and JPEG names. Other images are saved as a browser
 * download.
 */
export async function saveImage({ url, fileName, mimeType }: Attachment): Promise<void> {
  const name = fileName || DEFAULT_FILE_NAME;
  let bytes: Uint8Array<ArrayBuffer>;
  try {
    bytes = await readAttachmentBytes(url);
  } catch {
    // The server allows showing the image, but not reading it. The user's browser can still save it.
    openExternalLink(url);
    return;
  }
  const answer = await window.desktopBridge?.saveImage(bytes, name).catch(() => null);
  const isDone = answer?.success || answer?.canceled;
  if (!isDone) downloadFile(bytes, name, mimeType);
}
