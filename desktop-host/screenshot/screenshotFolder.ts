import { tmpdir } from 'node:os';
import { basename } from 'node:path';
import { loadFile } from '../platform/loadFile';
import { createScreenshotRuntime, removeScreenshotRuntime, type ScreenshotRuntime } from './screenshotRuntime';
import { createScreenshotTempFile, isScreenshotTempFileCurrent, type ScreenshotTempFile } from './screenshotTempFile';

/** The host of the private address under which the overlay reads its files. From a plain file it could not read them. */
export const SCREENSHOT_HOST = 'screenshot';

/** Only the overlay's own script may run, and it can load nothing from outside. */
const OVERLAY_CONTENT_SECURITY_POLICY =
  "default-src 'none'; script-src 'unsafe-inline'; style-src 'unsafe-inline'; img-src 'self' data: blob:";

export interface ScreenshotFolder {
  runtime: ScreenshotRuntime;
  /** The page of the overlay. */
  html: ScreenshotTempFile;
}

/** Keeps one private folder from the first capture to the end of the app. */
export function createScreenshotFolder(overlayHtml: string, temporaryFolder = tmpdir()) {
  let current: ScreenshotFolder | undefined;

  function disposeScreenshotRuntime(): void {
    if (current) removeScreenshotRuntime(current.runtime);
    current = undefined;
  }

  return {
    disposeScreenshotRuntime,

    /** A folder that somebody has touched is left alone, and a new one takes its place. */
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

/** Answers for the given files only, and only while they are still the ones that were made. */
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
