import { showToast } from '../../foundation/toastStore';
import { t } from '../../i18n/translate';
import { readAttachmentBytes } from '../../render/message/attachments/readAttachmentBytes';

const NEW_WINDOW_LOAD_MS = 60_000;

/**
 * Opens a picked file in the system's app for it, or in a new window of the browser. The desktop app opens the copy at
 * `copyUrl` if there is one, because the user may have changed or moved the file since.
 */
export async function openPickedFile(file: File, copyUrl?: string): Promise<void> {
  const { desktopBridge } = window;
  if (desktopBridge?.openFile) {
    try {
      const bytes = copyUrl ? await readAttachmentBytes(copyUrl) : new Uint8Array(await file.arrayBuffer());
      const reply = await desktopBridge.openFile(bytes, file.name);
      if (reply.success) return;
    } catch (error) {
      console.warn(`[composer] Could not open ${file.name}:`, error);
    }
    // Not in a new window: the desktop app doesn't allow its pages to open any.
    showToast(t('common.action_failed'), 'error');
    return;
  }
  const url = URL.createObjectURL(file);
  window.open(url, '_blank', 'noopener');
  setTimeout(() => URL.revokeObjectURL(url), NEW_WINDOW_LOAD_MS);
}
