import { showToast } from '../../foundation/toastStore';
import { t } from '../../i18n/translate';
import { readAttachmentBytes } from '../../render/message/attachments/readAttachmentBytes';

const NEW_WINDOW_LOAD_MS = 60_000;

/**
 * Shows a picked file in the system's own app for it, or in a new window where there is no system to ask. Where a copy of
 * it has an address already, that is shown: the user may have changed the file since, or moved it away.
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
    // The desktop app gives its pages no new windows.
    showToast(t('common.action_failed'), 'error');
    return;
  }
  const url = URL.createObjectURL(file);
  window.open(url, '_blank', 'noopener');
  setTimeout(() => URL.revokeObjectURL(url), NEW_WINDOW_LOAD_MS);
}
