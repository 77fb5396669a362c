import { getScreenshotToolLabels } from './getScreenshotToolLabels';

/** The key of the text that tells the user why there is no image. */
export type CaptureFailure = 'screenshot.refused' | 'screenshot.failed';

interface CaptureOptions {
  onFailure: (reason: CaptureFailure) => void;
  /** Log texts for the two kinds of failure: the desktop returned no image, or the host didn't respond. */
  logs: { noPicture: string; noAnswer: string };
}

let isCapturing = false;

/**
 * Lets the user select a part of the screen. Returns its data URL, or null if it failed or the user cancelled. Ignores
 * the second click of a double click.
 */
export async function captureScreen({ onFailure, logs }: CaptureOptions): Promise<string | null> {
  if (isCapturing) return null;
  isCapturing = true;
  try {
    const answer = await window.desktopBridge?.invoke('screen:start-capture', { labels: getScreenshotToolLabels() });
    if (answer?.success) return answer.dataUrl;
    if (answer?.isRefused) {
      onFailure('screenshot.refused');
    } else if (answer?.error) {
      console.error(logs.noPicture, answer.error);
      onFailure('screenshot.failed');
    }
  } catch (error) {
    console.error(logs.noAnswer, error);
    onFailure('screenshot.failed');
  } finally {
    isCapturing = false;
  }
  return null;
}
