import { attachmentKind } from '../../../common/attachmentKind';
import { openPickedFile } from '../../composer/attachments/openPickedFile';
import { apiClient } from '../../foundation/api/apiClient';
import { filesApi, type LibraryFile } from '../../foundation/api/filesApi';
import { isDesktopApp, openExternalLink } from '../../foundation/device/runtime';
import { showToast } from '../../foundation/toastStore';
import { t } from '../../i18n/translate';
import { readAttachmentBytes } from '../../render/message/attachments/readAttachmentBytes';
import { downloadFile } from '../../render/message/downloadFile';
import { fetchLibraryFileAsFile } from './fetchLibraryFileAsFile';

export const isImageFile = ({ mime_type: mimeType }: LibraryFile) => attachmentKind(mimeType) === 'image';

/**
 * Opens the file in the system's app for it. Passes the content, not the URL: the URL gives access to the file, and
 * every user of the machine can read the arguments that other programs are started with.
 */
export async function openLibraryFile(file: LibraryFile): Promise<void> {
  if (!isDesktopApp()) return openExternalLink(file.url);
  try {
    await openPickedFile(await fetchLibraryFileAsFile(file));
  } catch {
    showToast(t('common.action_failed'), 'error');
  }
}

/** Saves the file. If this page isn't allowed to read it, opens it in the user's browser instead. */
export async function downloadLibraryFile(file: LibraryFile): Promise<void> {
  const { s3_key: key, file_name: name, mime_type: mimeType, url: shownUrl } = file;
  const reply = await filesApi.downloadUrl(key);
  const url = (reply.success && reply.data?.url) || shownUrl;
  try {
    downloadFile(await readAttachmentBytes(url), name, mimeType);
  } catch {
    if (url.startsWith(apiClient.getBaseUrl())) showToast(t('common.action_failed'), 'error');
    else openExternalLink(url);
  }
}
