import { attachmentKind } from '../../../common/attachmentKind';
import { filesApi, type LibraryFile } from '../../foundation/api/filesApi';
import { openExternalLink } from '../../foundation/device/runtime';
import { readAttachmentBytes } from '../../render/message/attachments/readAttachmentBytes';
import { downloadFile } from '../../render/message/downloadFile';

export const isImageFile = ({ mime_type: mimeType }: LibraryFile) => attachmentKind(mimeType) === 'image';

/** Saves the file. Where the page may not read it, the user's browser can. */
export async function downloadLibraryFile(file: LibraryFile): Promise<void> {
  const { s3_key: key, file_name: name, mime_type: mimeType, url: shownUrl } = file;
  const reply = await filesApi.downloadUrl(key);
  const url = (reply.success && reply.data?.url) || shownUrl;
  try {
    downloadFile(await readAttachmentBytes(url), name, mimeType);
  } catch {
    openExternalLink(url);
  }
}
