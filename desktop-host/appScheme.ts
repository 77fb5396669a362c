/*
 * Answers requests for the app's own scheme with files from one folder. A URL passes two barriers:
 * `resolveAppSchemePath` checks its text and maps it to a path, then `loadInside` follows symbolic
 * links and checks where the file really is. Failures at either come back as `undefined` and end
 * in the same 404. The entry page also gets the content security policy.
 */
import { realpathSync, statSync } from 'node:fs';
import { resolve, sep } from 'node:path';
import { loadFile } from './platform/loadFile';
import type { PageSession } from './platform/platform';

export const APP_SCHEME = 'quorvanel';
export const APP_HOST = 'app';
export const APP_ENTRY_URL = `${APP_SCHEME}://${APP_HOST}/index.html`;

export const APP_CONTENT_SECURITY_POLICY = [
  "default-src 'self'",
  "script-src 'self'",
  "style-src 'self' 'unsafe-inline' https://cdn.jsdelivr.net",
  "font-src 'self' https://cdn.jsdelivr.net",
  "img-src 'self' data: blob: https: http://localhost:8080 http://127.0.0.1:8080",
  "media-src 'self' blob: https:",
  "connect-src 'self' blob: https: wss: http://localhost:8080 http://127.0.0.1:8080 ws://localhost:8080 ws://127.0.0.1:8080",
  "frame-src 'self' blob: https://www.youtube-nocookie.com https://www.youtube.com",
  "worker-src 'self' blob:",
  "object-src 'none'",
  "base-uri 'none'",
  "form-action 'self' https:",
  "frame-ancestors 'none'",
].join('; ');

/**
 * Serves the built pages to one page session under `quorvanel://app`, and what `answerOther` returns a response for.
 */
export function installAppSchemeHandler(
  rootFolder: string,
  session: PageSession,
  answerOther: (request: Request) => Response | undefined,
): void {
  // `answerOther` goes first; the files are tried only when it returns nothing.
  session.handleScheme(APP_SCHEME, async (request) => answerOther(request) ?? answerAppRequest(request, rootFolder));
}

export async function answerAppRequest(request: Request, rootFolder: string): Promise<Response> {
  if (request.method !== 'GET' && request.method !== 'HEAD') {
    return new Response('Method not allowed', { status: 405, headers: { allow: 'GET, HEAD' } });
  }

  const path = resolveAppSchemePath(request.url, rootFolder);
  const file = path && loadInside(path, rootFolder);
  if (!file)
    return new Response('Not found', { status: 404, headers: { 'content-type': 'text/plain; charset=utf-8' } });

  const headers = new Headers(file.headers);
  // Compares without query and fragment, so `index.html?window=quick-ask` still counts as the
  // entry.
  if (request.url.split(/[?#]/)[0] === APP_ENTRY_URL) {
    headers.set('content-security-policy', APP_CONTENT_SECURITY_POLICY);
    headers.set('x-content-type-options', 'nosniff');
  }
  const { status, statusText } = file;
  return new Response(request.method === 'HEAD' ? null : file.body, { status, statusText, headers });
}

/** Returns `undefined` if there is no such file, or if a symbolic link leads out of the folder. */
function loadInside(path: string, rootFolder: string): Response | undefined {
  try {
    // The root is resolved as well. If it were itself behind a link, no resolved file would begin
    // with its unresolved path.
    const root = realpathSync.native(rootFolder);
    const file = realpathSync.native(path);
    // `isInside` accepts the folder itself, so `isFile` is needed to refuse it and other
    // directories.
    if (!isInside(file, root) || !statSync(file).isFile()) return undefined;
    return loadFile(file);
  } catch {
    // A missing file ends here, since `realpathSync` throws for it.
    return undefined;
  }
}

/**
 * Returns the path inside `rootFolder` that an app URL names, or `undefined` for invalid URLs. The file may not exist.
 */
export function resolveAppSchemePath(text: string, rootFolder: string): string | undefined {
  if (!URL.canParse(text)) return undefined;
  const url = new URL(text);
  // `host` includes a port, so a URL with one is refused.
  if (url.protocol !== `${APP_SCHEME}:` || url.host !== APP_HOST || url.username || url.password) return undefined;
  // Has to run before decoding, after which an escaped slash looks like a real separator.
  if (/%2f|%5c/i.test(url.pathname)) return undefined;

  const path = decodePath(url.pathname);
  if (path === undefined || /[\0\\]/.test(path)) return undefined;
  // Compares whole segments, so a name such as `a..b.js` is still allowed.
  if (path.split('/').some((segment) => segment === '.' || segment === '..')) return undefined;

  const root = resolve(rootFolder);
  // With its leading slash, `/assets/app.js` would be an absolute path and `resolve` would drop
  // the root. An empty path becomes the entry file.
  const file = resolve(root, path.replace(/^\/+/, '') || 'index.html');
  return isInside(file, root) ? file : undefined;
}

function decodePath(path: string): string | undefined {
  try {
    return decodeURIComponent(path);
  } catch {
    return undefined; // a malformed escape
  }
}

function isInside(file: string, folder: string): boolean {
  // The separator keeps `/srv/pages-old/x` out of `/srv/pages`. Both paths must be absolute and
  // normalized.
  return file === folder || file.startsWith(folder + sep);
}
