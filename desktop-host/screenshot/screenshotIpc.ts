import { readFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import type { ScreenCaptureResult } from '../../common/bridge/payloads';
import { replaceFile } from '../files/replaceFile';
import type { HostChannels } from '../hostChannels';
import type { HostTexts } from '../hostTexts';
import { cropPicture, decodePng, encodePng, type Picture } from '../platform/desktop/png';
import type { AppWindow, ChannelCall, Display, Platform, Rectangle } from '../platform/platform';
import { ScreenRefusedError } from '../platform/screenRefusedError';
import { isTrustedTopFrameSender, type SenderChecks } from '../senderChecks';
import type { HostWindows } from '../windows/hostWindows';
import { createScreenshotOverlayWindow, showScreenshotOverlay } from './openScreenshotOverlay';
import { createScreenshotFolder, type ScreenshotFolder, screenshotFileUrl } from './screenshotFolder';
import { MAX_SCREENSHOT_PNG_BYTES, readPngSize, type Size, toPngDataUrl, validateScreenshotPng } from './screenshotPng';
import { parseScreenshotSelection, sanitizeScreenshotLabels } from './screenshotSelection';
import {
  createScreenshotTempFile,
  isScreenshotTempFileCurrent,
  removeScreenshotTempFile,
  type ScreenshotTempFile,
  writeScreenshotTempFile,
} from './screenshotTempFile';

/** Timeout for getting the focus, which a desktop may refuse. */
const FOCUS_LIMIT_MS = 1000;
const CANCELLED: ScreenCaptureResult = { success: false, cancelled: true };

interface Capture {
  folder: ScreenshotFolder;
  /** The screenshot of the display. */
  picture: ScreenshotTempFile;
  /** The size of the screenshot in its own pixels, which doesn't always fit the scale of the display. */
  pixelSize: Size;
  overlay: AppWindow;
  /** The name that the user chose for a file that couldn't be written. The next dialog proposes it again. */
  refusedName?: string;
  select(message: unknown): void;
}

/**
 * Lets the main window and Quick Ask request a part of the screen. The user selects it on a screenshot, and can
 * annotate it.
 */
export function registerScreenshotIpc(host: {
  channels: Pick<HostChannels, 'answerChecked'>;
  senderChecks: Pick<SenderChecks, 'assertScreenCaptureSender'>;
  platform: Pick<Platform, 'ipc' | 'screen' | 'session' | 'createWindow' | 'askSavePath'>;
  windows: Pick<HostWindows, 'get'>;
  bridgesFolder: string;
  getTexts(): Pick<HostTexts, 'saveAs' | 'saveElsewhere'>;
}) {
  const { channels, senderChecks, platform, windows, bridgesFolder, getTexts } = host;
  let folders: ReturnType<typeof createScreenshotFolder> | undefined;
  let isCapturing = false;
  /** Set during the selection. */
  let current: Capture | undefined;

  channels.answerChecked(
    'screen:start-capture',
    (call) => senderChecks.assertScreenCaptureSender(call, [windows.get('main'), windows.get('quick-ask')]),
    async (caller, options) => {
      if (isCapturing) return { success: false, error: 'A screenshot capture is already active' };
      isCapturing = true;
      try {
        return await capture(caller, options?.labels);
      } catch (error) {
        const isRefused = error instanceof ScreenRefusedError;
        if (!isRefused) console.error('[screenshot] Capture failed:', error);
        return { success: false, error: String(error), ...(isRefused && { isRefused }) };
      } finally {
        isCapturing = false;
      }
    },
  );

  async function capture(caller: AppWindow, labels: unknown): Promise<ScreenCaptureResult> {
    const [display] = platform.screen.displays;
    if (!display) throw new Error('No screen source found');
    folders ??= createScreenshotFolder(readOverlayHtml(bridgesFolder));
    const folder = folders.ensureScreenshotRuntime();
    let picture = createScreenshotTempFile(folder.runtime, 'png');
    const bridge = readFileSync(join(bridgesFolder, 'screenshot.js'), 'utf8');
    // The browser opens the window while the screenshot is taken.
    const overlay = createScreenshotOverlayWindow(platform, display, bridge);
    const stopListening = caller.on('closed', () => overlay.close());
    try {
      const screenshot = await platform.screen.capture(display);
      const pixelSize = readPngSize(screenshot);
      picture = writeScreenshotTempFile(folder.runtime, picture, screenshot);
      if (overlay.isDestroyed) return CANCELLED; // the browser couldn't open it, or the caller has closed
      const selected = new Promise<unknown>((resolve) => {
        current = { folder, picture, pixelSize, overlay, select: resolve };
        overlay.on('closed', () => resolve({ cancelled: true }));
        // The user couldn't reload a page that covers the screen.
        overlay.page.on('crashed', () => resolve({ cancelled: true }));
      });
      await showScreenshotOverlay(platform, overlay, folder, picture, sanitizeScreenshotLabels(labels));
      return await cutOut(await selected, display, pixelSize, folder, picture);
    } finally {
      current = undefined;
      stopListening();
      if (!overlay.isDestroyed) overlay.setFaded(true); // gives up the keyboard
      await returnFocus(caller.isDestroyed ? windows.get('main') : caller);
      if (!overlay.isDestroyed) overlay.close();
      removeScreenshotTempFile(folder.runtime, picture);
    }
  }

  /** Call this before closing the overlay. Otherwise the desktop could focus another window. */
  async function returnFocus(window: AppWindow | undefined): Promise<void> {
    window?.show();
    await Promise.race([window?.takesKeys(), setTimeout(FOCUS_LIMIT_MS, undefined, { ref: false })]);
  }

  /**
   * Returns the capture if the message comes from the overlay's own page. Other windows could send the same messages.
   */
  function findCapture(call: ChannelCall): Capture | undefined {
    if (!current) return undefined;
    const { runtime, html } = current.folder;
    const isOverlay = (url: string) =>
      url.split('#')[0] === screenshotFileUrl(html) && isScreenshotTempFileCurrent(runtime, html);
    return isTrustedTopFrameSender(call, current.overlay, isOverlay) ? current : undefined;
  }

  platform.ipc.on('screenshot:selection', (call, message) => findCapture(call)?.select(message));

  platform.ipc.on('screenshot:download', async (call, dataUrl) => {
    const capture = findCapture(call);
    if (!capture) {
      console.warn('[screenshot] Rejected download from an untrusted document');
      return;
    }
    try {
      const png = validateScreenshotPng(dataUrl, capture.pixelSize);
      const picture = decode(png, 'Screenshot PNG could not be decoded');
      const bytes = await encodePng(picture);
      if (bytes.length > MAX_SCREENSHOT_PNG_BYTES)
        throw new Error('Screenshot PNG is empty or exceeds the 50 MB limit');
      await saveCopy(call, capture, bytes);
    } catch (error) {
      console.error('[screenshot] Download failed:', error);
      capture.overlay.page.send('screenshot:save-failed', getTexts().saveElsewhere);
    }
  });

  async function saveCopy(call: ChannelCall, capture: Capture, bytes: Buffer): Promise<void> {
    const quickAsk = windows.get('quick-ask');
    // Some desktops can't open the dialog above the overlay. It is hidden there, and Quick Ask would cover the dialog.
    quickAsk?.setFaded(true);
    const path = await platform
      .askSavePath({
        title: getTexts().saveAs,
        fileName: capture.refusedName ?? `screenshot-${Date.now()}.png`,
        filter: { name: 'PNG Image', extensions: ['png'] },
        parent: capture.overlay,
      })
      .finally(() => quickAsk?.setFaded(false));
    if (path === null) return;
    if (findCapture(call) !== capture) throw new Error('Screenshot overlay is no longer active');
    capture.refusedName = basename(path);
    await replaceFile(path, bytes);
    capture.refusedName = undefined;
  }

  return {
    /** Returns whether a screenshot covers the screen. */
    isSelecting: () => current !== undefined,
    disposeScreenshotRuntime: () => folders?.disposeScreenshotRuntime(),
  };
}

/** Returns the selected image. A region without annotations is cut out of the host's screenshot, in full resolution. */
async function cutOut(
  message: unknown,
  { bounds }: Display,
  pixelSize: Size,
  { runtime }: ScreenshotFolder,
  file: ScreenshotTempFile,
): Promise<ScreenCaptureResult> {
  const selection = parseScreenshotSelection(message, bounds);
  if (selection.kind === 'cancelled') return CANCELLED;
  if (selection.kind === 'annotated') {
    validateScreenshotPng(selection.dataUrl, pixelSize);
    return { success: true, dataUrl: selection.dataUrl as string };
  }
  if (!isScreenshotTempFileCurrent(runtime, file)) throw new Error('Screenshot capture file is no longer current');
  const picture = decode(readFileSync(file.path), 'Screenshot capture could not be decoded');
  const area = toPixels(selection.region, bounds, pixelSize);
  if (area.width <= 0 || area.height <= 0) throw new Error('Screenshot selection produced an empty image');
  const dataUrl = toPngDataUrl(await encodePng(cropPicture(picture, area)));
  validateScreenshotPng(dataUrl, pixelSize);
  return { success: true, dataUrl };
}

function decode(png: Buffer, failure: string): Picture {
  try {
    return decodePng(png);
  } catch (cause) {
    throw new Error(failure, { cause });
  }
}

/** Limits the size, because rounding could exceed the screenshot. */
function toPixels(region: Rectangle, display: Size, picture: Size): Rectangle {
  const [scaleX, scaleY] = [picture.width / display.width, picture.height / display.height];
  const [x, y] = [Math.round(region.x * scaleX), Math.round(region.y * scaleY)];
  return {
    x,
    y,
    width: Math.min(Math.round(region.width * scaleX), picture.width - x),
    height: Math.min(Math.round(region.height * scaleY), picture.height - y),
  };
}

/** Returns the overlay's page, which includes its script and styles and loads no other files. */
function readOverlayHtml(bridgesFolder: string): string {
  const read = (extension: string) => readFileSync(join(bridgesFolder, `screenshotOverlay.${extension}`), 'utf8');
  return `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<title>Screenshot Selection</title>
<link rel="icon" href="data:,">
<style>${read('css')}</style>
<body hidden>
<script>${read('js')}</script>
`;
}
