const FAVICON_SIZE = 64;

/** Returns the host of a URL for display, or the text itself if it isn't a URL. */
export function hostnameWithoutWww(url: string): string {
  return parsedHost(url) || url;
}

/** Like `hostnameWithoutWww`, but also finds the host in a URL without a scheme, which search services may send. */
export function domainFromUrl(url: string): string {
  const parsed = parsedHost(url);
  if (parsed) return parsed;
  const address = url.replace(/^[a-z][a-z\d+.-]*:\/\//i, '');
  const host = address.split(/[/?#]/, 1)[0] ?? '';
  return withoutWww(host) || url;
}

/** Returns the icon URLs of a web source, in the order to try them. */
export function faviconCandidates(domain: string, iconUrl?: string | null): string[] {
  const host = encodeURIComponent(domain);
  const services = [
    `https://www.google.com/s2/favicons?domain=${host}&sz=${FAVICON_SIZE}`,
    `https://icons.duckduckgo.com/ip3/${host}.ico`,
  ];
  return iconUrl?.startsWith('https://') ? [iconUrl, ...services] : services;
}

/** Returns an empty string if there is no host: "example.com:8080" parses as a scheme without a host. */
function parsedHost(url: string): string {
  return URL.canParse(url) ? withoutWww(new URL(url).hostname) : '';
}

function withoutWww(host: string): string {
  return host.replace(/^www\./i, '');
}
