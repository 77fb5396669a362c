import { escapeHtml } from './escapeHtml';
import type { MarkdownSettings } from './markdownOptions';

type LinkSettings = Pick<MarkdownSettings, 'richLinks' | 'allowRemoteLinkIcons' | 'knownAddresses'>;

const GLOBE_ICON =
  '<svg viewBox="0 0 24 24" fill="none" stroke="currentColor" stroke-width="1.8"><circle cx="12" cy="12" r="9"/><path d="M3 12h18M12 3c-5 5-5 13 0 18 5-5 5-13 0-18"/></svg>';

export function isAllowedLinkUrl(target: string): boolean {
  return /^(?:https?:\/\/|mailto:)/i.test(readLinkUrl(target).replaceAll(' ', ''));
}

/** Removes control characters, which browsers ignore or which would change the URL. */
export function readLinkUrl(target: string): string {
  return target.replace(/\p{Cc}/gu, '').trim();
}

/** Returns the host without "www.". The port is included unless it is the default. */
export function siteName({ host }: URL): string {
  return host.replace(/^www\.(?=.)/, '');
}

/**
 * Renders a link. `text` is HTML, and is returned alone if the target may not be opened. `isBare` means that the author
 * wrote only the address, which is then copied in place of the text.
 */
export function renderLink(text: string, target: string, settings?: LinkSettings, isBare = false): string {
  if (!isAllowedLinkUrl(target)) return text;
  const address = readLinkUrl(target);
  const href = escapeHtml(address);
  const attributes = 'target="_blank" rel="noopener noreferrer"';
  const url = settings?.richLinks ? URL.parse(address) : null;
  if (!settings || !url?.protocol.startsWith('http')) return `<a href="${href}" ${attributes}>${text}</a>`;

  // Requesting the icon of an unknown host could reveal private text that a model put into the host name.
  const hasIcon =
    settings.allowRemoteLinkIcons && url.protocol === 'https:' && settings.knownAddresses.hasHost(url.host);
  const label = renderLabel(text || escapeHtml(siteName(url)), hasIcon ? url.origin : null);
  const copied = isBare ? ' data-markdown-copy="address"' : '';
  return `<a href="${href}" class="md-link md-link--rich" ${attributes} title="${href}"${copied}>${label}</a>`;
}

/** Renders a link whose URL is still being written. It already takes up its space, but can't be opened. */
export function renderUnfinishedLink(text: string, { richLinks }: LinkSettings): string {
  return richLinks ? `<span class="md-link md-link--rich">${renderLabel(text, null)}</span>` : text;
}

function renderLabel(text: string, iconOrigin: string | null): string {
  const favicon = iconOrigin
    ? `<img class="md-link-favicon" src="${escapeHtml(iconOrigin)}/favicon.ico" alt="" loading="lazy" decoding="async" draggable="false" referrerpolicy="no-referrer" data-md-link-favicon>`
    : '';
  return (
    `<span class="md-link-icon" aria-hidden="true" data-markdown-copy="exclude"><span class="md-link-icon-fallback">${GLOBE_ICON}</span>${favicon}</span>` +
    `<span class="md-link-label">${text}</span>`
  );
}
