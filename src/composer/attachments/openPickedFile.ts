import { showToast } from '../../foundation/toastStore';
import { t } from '../../i18n/translate';

const NEW_WINDOW_LOAD_MS = 60_000;

/** Shows a picked file in the system's own app for it, or in a new window where there is no system to ask. */
export async function openPickedFile(file: File): Promise<void> {
  const { desktopBridge } = window;
  if (desktopBridge?.openFile) {
    try {
      const reply = await desktopBridge.openFile(new Uint8Array(await file.arrayBuffer()), file.name);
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
