import { getScreenshotToolLabels } from '../../composer/capture/getScreenshotToolLabels';
import { dataUrlToBytes } from '../../foundation/attachments/dataUrl';

/** The text that tells the user why there is no picture. */
export type ScreenshotFailure = 'screenshot.refused' | 'screenshot.failed';

export interface QuickAskScreenshot {
  id: string;
  dataUrl: string;
}

/** Lets the user choose a part of the screen, which is also in the clipboard then. Null when there is none. */
export async function captureScreenshot(
  onFailure: (reason: ScreenshotFailure) => void,
): Promise<QuickAskScreenshot | null> {
  const bridge = window.desktopBridge;
  try {
    const answer = await bridge?.invoke('screen:start-capture', { labels: getScreenshotToolLabels() });
    if (answer?.success) {
      // The picture is in the question all the same.
      bridge?.copyImageToClipboard(dataUrlToBytes(answer.dataUrl)).catch(() => {});
      return { id: crypto.randomUUID(), dataUrl: answer.dataUrl };
    }
    if (answer?.isRefused) {
      onFailure('screenshot.refused');
    } else if (answer?.error) {
      console.error('[QuickAsk/screenshot] Capture error:', answer.error);
      onFailure('screenshot.failed');
    }
  } catch (error) {
    console.error('[QuickAsk/screenshot] IPC failed:', error);
    onFailure('screenshot.failed');
  }
  return null;
}
