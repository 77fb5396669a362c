import { tmpdir } from 'node:os';
import { basename } from 'node:path';
import { loadFile } from '../platform/loadFile';
import { createScreenshotRuntime, removeScreenshotRuntime, type ScreenshotRuntime } from './screenshotRuntime';
import { createScreenshotTempFile, isScreenshotTempFileCurrent, type ScreenshotTempFile } from './screenshotTempFile';

/** The host in the private URLs of the overlay's files. With `file:` URLs, the overlay couldn't read them. */
export const SCREENSHOT_HOST = 'screenshot';

/** Allows only the overlay's own script, and nothing from outside. */
const OVERLAY_CONTENT_SECURITY_POLICY =
  "default-src 'none'; script-src 'unsafe-inline'; style-src 'unsafe-inline'; img-src 'self' data: blob:";

export interface ScreenshotFolder {
  runtime: ScreenshotRuntime;
  /** The page of the overlay. */
  html: ScreenshotTempFile;
}

/** Manages one private folder from the first capture until the app exits. */
export function createScreenshotFolder(overlayHtml: string, temporaryFolder = tmpdir()) {
  let current: ScreenshotFolder | undefined;

  function disposeScreenshotRuntime(): void {
    if (current) removeScreenshotRuntime(current.runtime);
    current = undefined;
  }

  return {
    disposeScreenshotRuntime,

    /** Returns the current folder, or a new one if another program has changed it. */
    ensureScreenshotRuntime(): ScreenshotFolder {
      if (current && isScreenshotTempFileCurrent(current.runtime, current.html)) return current;
      disposeScreenshotRuntime();
      const runtime = createScreenshotRuntime(temporaryFolder);
      try {
        current = { runtime, html: createScreenshotTempFile(runtime, 'html', overlayHtml) };
        return current;
      } catch (error) {
        removeScreenshotRuntime(runtime);
        throw error;
      }
    },
  };
}

export function screenshotFileUrl(file: ScreenshotTempFile): string {
  return `quorvanel://${SCREENSHOT_HOST}/${basename(file.path)}`;
}

/** Returns only the given files, and only while they haven't been replaced. */
export async function answerScreenshotRequest(
  request: Request,
  runtime: ScreenshotRuntime,
  files: readonly ScreenshotTempFile[],
): Promise<Response> {
  const file = files.find((candidate) => screenshotFileUrl(candidate) === request.url);
  if (!file || !isScreenshotTempFileCurrent(runtime, file)) return new Response('Not found', { status: 404 });
  const response = loadFile(file.path);
  response.headers.set('content-security-policy', OVERLAY_CONTENT_SECURITY_POLICY);
  return response;
}
