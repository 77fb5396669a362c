/**
 * The browser knows no private schemes, so `quorvanel://app/index.html` is loaded as
 * `https://app.quorvanel.internal/index.html`. Such an origin is a secure context, and no request to it ever leaves
 * the machine. Only this folder sees these addresses.
 */
export const PRIVATE_ORIGINS = 'https://*.quorvanel.internal/*';

/** The URL under which the browser loads a page that the host names. */
export function toPageUrl(hostUrl: string): string {
  return hostUrl.replace(/^quorvanel:\/\/([a-z0-9-]+)(?=[/?#]|$)/, 'https://$1.quorvanel.internal');
}

/** The URL by which the host knows a page that the browser shows. */
export function toHostUrl(pageUrl: string): string {
  return pageUrl.replace(/^https:\/\/([a-z0-9-]+)\.quorvanel\.internal(?=[/?#]|$)/, 'quorvanel://$1');
}
