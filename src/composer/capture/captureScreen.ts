import { getScreenshotToolLabels } from './getScreenshotToolLabels';

/** The text that tells the user why there is no picture. */
export type CaptureFailure = 'screenshot.refused' | 'screenshot.failed';

interface CaptureOptions {
  onFailure: (reason: CaptureFailure) => void;
  /** What the console says before the reason: when the desktop has no picture, and when the host doesn't answer. */
  logs: { noPicture: string; noAnswer: string };
}

/** Lets the user choose a part of the screen, as a data URL. Null when there is none, maybe because they didn't want one. */
export async function captureScreen({ onFailure, logs }: CaptureOptions): Promise<string | null> {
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
  }
  return null;
}
