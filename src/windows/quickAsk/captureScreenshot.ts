import { getScreenshotToolLabels } from '../../composer/capture/getScreenshotToolLabels';
import { dataUrlToBytes } from '../../foundation/attachments/dataUrl';

export interface QuickAskScreenshot {
  id: string;
  dataUrl: string;
}

/** Lets the user choose a part of the screen, which is also in the clipboard then. Null when there is none. */
export async function captureScreenshot(onRefused: () => void): Promise<QuickAskScreenshot | null> {
  const bridge = window.desktopBridge;
  try {
    const answer = await bridge?.invoke('screen:start-capture', { labels: getScreenshotToolLabels() });
    if (answer?.success) {
      // The picture is in the question all the same.
      bridge?.copyImageToClipboard(dataUrlToBytes(answer.dataUrl)).catch(() => {});
      return { id: crypto.randomUUID(), dataUrl: answer.dataUrl };
    }
    if (answer?.isRefused) onRefused();
    else if (answer?.error) console.error('[QuickAsk/screenshot] Capture error:', answer.error);
  } catch (error) {
    console.error('[QuickAsk/screenshot] IPC failed:', error);
  }
  return null;
}
