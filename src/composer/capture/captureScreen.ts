import type { DesktopBridge } from '../../../common/bridge/bridgeTypes';
import { dataUrlToFile } from '../../foundation/attachments/dataUrl';
import { showToast } from '../../foundation/toastStore';
import { t } from '../../i18n/translate';
import { copyImage } from '../../render/message/attachments/copyImage';
import { getScreenshotToolLabels } from './getScreenshotToolLabels';

/** Lets the user choose a part of the screen. Null when there is no picture; unless the user didn't want one, they learn why. */
export async function captureScreen(bridge: DesktopBridge): Promise<File | null> {
  try {
    const labels = getScreenshotToolLabels();
    const answer = await bridge.invoke('screen:start-capture', { labels });
    if (answer.success) return dataUrlToFile(answer.dataUrl, `screenshot-${Date.now()}.png`);
    if (answer.isRefused) showToast(t('screenshot.refused'), 'info');
    else if (answer.error) reportFailure('Capture error:', answer.error);
  } catch (error) {
    reportFailure('Full-screen capture IPC failed:', error);
  }
  return null;
}

function reportFailure(what: string, error: unknown): void {
  console.error(`[screenshot] ${what}`, error);
  showToast(t('screenshot.failed'), 'error');
}

export async function copyScreenshot(screenshot: File): Promise<void> {
  try {
    await copyImage(new Uint8Array(await screenshot.arrayBuffer()));
    showToast(t('screenshot.copied_to_clipboard'));
  } catch (error) {
    // The picture is in the message all the same.
    console.error('[screenshot] Clipboard copy failed:', error);
  }
}
