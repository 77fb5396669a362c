import { basename } from 'node:path';
import type { ScreenshotLabels } from '../../common/bridge/payloads';
import type { AppWindow, Display, Platform } from '../platform/platform';
import { answerScreenshotRequest, SCREENSHOT_HOST, type ScreenshotFolder, screenshotFileUrl } from './screenshotFolder';
import { isScreenshotTempFileCurrent, type ScreenshotTempFile } from './screenshotTempFile';

/** Shared with the popups. The main window's partition must keep its page, through which the host uses the clipboard. */
const PARTITION = 'quorvanel-aux';

/** Makes the window that will cover the display. It stays hidden and has no page yet. */
export function createScreenshotOverlayWindow(
  platform: Pick<Platform, 'createWindow'>,
  { bounds }: Display,
  bridge: string,
): AppWindow {
  return platform.createWindow({ ...bounds, kind: 'popup', partition: PARTITION, bridge });
}

/** Loads the page of the overlay with the picture of the screen, and shows it once the picture is there. */
export async function showScreenshotOverlay(
  platform: Pick<Platform, 'session' | 'screen'>,
  overlay: AppWindow,
  { runtime, html }: ScreenshotFolder,
  picture: ScreenshotTempFile,
  labels: Partial<ScreenshotLabels> | undefined,
): Promise<void> {
  if (!isScreenshotTempFileCurrent(runtime, html)) {
    throw new Error('Screenshot overlay document is no longer current');
  }
  const address = screenshotFileUrl(html);
  const session = platform.session(PARTITION);
  session.handleScheme(
    'quorvanel',
    (request) => answerScreenshotRequest(request, runtime, [html, picture]),
    SCREENSHOT_HOST,
  );
  session.setPermissions(address, ['clipboard']).catch((error: unknown) => {
    console.warn('[screenshot] Colors cannot be copied:', error);
  });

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
  // The browser takes a second to paint a hidden window. An invisible one it paints at once.
  if (await platform.screen.canShowTransparency()) {
    overlay.setFaded(true);
    overlay.showInactive();
  }
  page.loadUrl(`${address}#${basename(picture.path)}`);
  if (!(await isThere)) return;
  if (!isScreenshotTempFileCurrent(runtime, html)) {
    throw new Error('Screenshot overlay document changed while loading');
  }
  overlay.setFaded(false);
  overlay.show();
}
