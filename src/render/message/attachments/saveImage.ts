import { openExternalLink } from '../../../foundation/device/runtime';
import type { Attachment } from '../../../foundation/records/attachment';
import { downloadFile } from '../downloadFile';
import { readAttachmentBytes } from './readAttachmentBytes';

const DEFAULT_FILE_NAME = 'generated-image.png';

/** Asks where to save a picture. The host's dialog takes PNG and JPEG names only; the browser takes the others. */
export async function saveImage({ url, fileName, mimeType }: Attachment): Promise<void> {
  const name = fileName || DEFAULT_FILE_NAME;
  let bytes: Uint8Array<ArrayBuffer>;
  try {
    bytes = await readAttachmentBytes(url);
  } catch {
    // The server lets pictures be shown but not read: the user's browser can still save it.
    openExternalLink(url);
    return;
  }
  const answer = await window.desktopBridge?.saveImage(bytes, name).catch(() => null);
  const isDone = answer?.success || answer?.canceled;
  if (!isDone) downloadFile(bytes, name, mimeType);
}
