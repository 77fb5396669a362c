import { basename } from 'node:path';
import type { ScreenshotLabels } from '../../common/bridge/payloads';
import type { AppWindow, Display, Platform } from '../platform/platform';
import { answerScreenshotRequest, SCREENSHOT_HOST, type ScreenshotFolder, screenshotFileUrl } from './screenshotFolder';
import { isScreenshotTempFileCurrent, type ScreenshotTempFile } from './screenshotTempFile';

/** Shared with the popups. Not the partition of the main window, whose page the host needs for the clipboard. */
const PARTITION = 'quorvanel-aux';

/** Creates the window that will cover the display. It is hidden and has no page yet. */
export function createScreenshotOverlayWindow(
  platform: Pick<Platform, 'createWindow'>,
  { bounds }: Display,
  bridge: string,
): AppWindow {
  return platform.createWindow({ ...bounds, kind: 'popup', partition: PARTITION, bridge });
}

/** Loads the overlay's page with the screenshot, and shows the window once it is painted. */
export async function showScreenshotOverlay(
  platform: Pick<Platform, 'session'>,
  overlay: AppWindow,
  { runtime, html }: ScreenshotFolder,
  picture: ScreenshotTempFile,
  labels: Partial<ScreenshotLabels> | undefined,
): Promise<void> {
  if (!isScreenshotTempFileCurrent(runtime, html)) {
    throw new Error('Screenshot overlay document is no longer current');
  }
  const address = screenshotFileUrl(html);
  platform
    .session(PARTITION)
    .handleScheme(
      'quorvanel',
      (request) => answerScreenshotRequest(request, runtime, [html, picture]),
      SCREENSHOT_HOST,
    );

  const { page } = overlay;
  page.guardNavigation((url) => url === address);
  page.on('loaded', () => {
    if (labels) page.send('screenshot:labels', labels);
  });
  const isThere = new Promise<boolean>((resolve) => {
    overlay.on('first-paint', () => resolve(true));
    overlay.on('closed', () => resolve(false));
    page.on('crashed', () => resolve(false));
  });
  page.loadUrl(`${address}#${basename(picture.path)}`);
  if (!(await isThere)) return;
  if (!isScreenshotTempFileCurrent(runtime, html)) {
    throw new Error('Screenshot overlay document changed while loading');
  }
  overlay.show();
}
