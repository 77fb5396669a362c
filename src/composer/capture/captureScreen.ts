import { getScreenshotToolLabels } from './getScreenshotToolLabels';

/** The text that tells the user why there is no picture. */
export type CaptureFailure = 'screenshot.refused' | 'screenshot.failed';

/** Lets the user choose a part of the screen, as a data URL. Null when there is none, maybe because they didn't want one. */
export async function captureScreen(onFailure: (reason: CaptureFailure) => void): Promise<string | null> {
  try {
    const answer = await window.desktopBridge?.invoke('screen:start-capture', { labels: getScreenshotToolLabels() });
    if (answer?.success) return answer.dataUrl;
    if (answer?.isRefused) {
      onFailure('screenshot.refused');
    } else if (answer?.error) {
      console.error('[screenshot] Capture error:', answer.error);
      onFailure('screenshot.failed');
    }
  } catch (error) {
    console.error('[screenshot] Full-screen capture IPC failed:', error);
    onFailure('screenshot.failed');
  }
  return null;
}
