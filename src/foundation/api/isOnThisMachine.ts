const LOOPBACK_HOST = /^(localhost|127(\.\d+){3}|\[::1\])$/;

/** Returns whether a URL leads to a server on this machine. Relative URLs lead to the server of the page. */
export function isOnThisMachine(url: string): boolean {
  return LOOPBACK_HOST.test(new URL(url, globalThis.location?.href).hostname);
}
