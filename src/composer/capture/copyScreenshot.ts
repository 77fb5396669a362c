import { showToast } from '../../foundation/toastStore';
import { t } from '../../i18n/translate';
import { copyImage } from '../../render/message/attachments/copyImage';

export async function copyScreenshot(screenshot: File): Promise<void> {
  try {
    await copyImage(new Uint8Array(await screenshot.arrayBuffer()));
    showToast(t('screenshot.copied_to_clipboard'));
  } catch (error) {
    // Only logged, because the image is already attached to the message.
    console.error('[screenshot] Clipboard copy failed:', error);
  }
}
