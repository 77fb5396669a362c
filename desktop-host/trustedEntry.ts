/** Which documents may use the privileged channels, and where a window may navigate. */
export type TrustedEntry = { kind: 'development-origin'; origin: string } | { kind: 'packaged-app'; entryUrl: string };

/** Returns the URL of the development server, if there is one. Packaged apps never load their pages from a server. */
export function resolveDevServerUrl(isPackaged: boolean, value: string | undefined): string | undefined {
  return isPackaged || !value ? undefined : parseDevServerUrl(value).href;
}

export function resolveTrustedEntry(devServerUrl: string | undefined, entryUrl: string): TrustedEntry {
  if (devServerUrl) return { kind: 'development-origin', origin: parseDevServerUrl(devServerUrl).origin };

  const url = new URL(entryUrl);
  const isAppEntry =
    url.protocol === 'quorvanel:' &&
    url.host === 'app' &&
    url.pathname === '/index.html' &&
    !url.username &&
    !url.password;
  if (!isAppEntry) throw new Error('Packaged Desktop entry must be quorvanel://app/index.html');
  return { kind: 'packaged-app', entryUrl: withoutQueryAndFragment(url) };
}

export function isTrustedEntryUrl(text: string, trustedEntry: TrustedEntry): boolean {
  if (!URL.canParse(text)) return false;
  const url = new URL(text);
  return trustedEntry.kind === 'development-origin'
    ? isHttp(url) && url.origin === trustedEntry.origin
    : withoutQueryAndFragment(url) === trustedEntry.entryUrl;
}

/** Returns true for URLs that may be opened in the system's browser. */
export function isHttpUrl(text: string): boolean {
  return URL.canParse(text) && isHttp(new URL(text));
}

function parseDevServerUrl(value: string): URL {
  const url = new URL(value);
  if (!isHttp(url)) throw new Error('Desktop development URL must use HTTP(S)');
  return url;
}

function isHttp(url: URL): boolean {
  return url.protocol === 'http:' || url.protocol === 'https:';
}

function withoutQueryAndFragment(url: URL): string {
  const bare = new URL(url);
  bare.search = '';
  bare.hash = '';
  return bare.href;
}
