/**
 * The browser doesn't support private schemes, so `quorvanel://app/index.html` is loaded as
 * `https://app.quorvanel.internal/index.html`. This origin is a secure context, and requests to it never leave the
 * machine. The rest of the host never sees these URLs.
 */
export const PRIVATE_ORIGINS = 'https://*.quorvanel.internal/*';

/** Converts a URL of the host to the one that the browser loads. */
export function toPageUrl(hostUrl: string): string {
  return hostUrl.replace(/^quorvanel:\/\/([a-z0-9-]+)(?=[/?#]|$)/, 'https://$1.quorvanel.internal');
}

/** Converts a URL of the browser to the one that the host uses. */
export function toHostUrl(pageUrl: string): string {
  return pageUrl.replace(/^https:\/\/([a-z0-9-]+)\.quorvanel\.internal(?=[/?#]|$)/, 'quorvanel://$1');
}
