import { escapeHtml } from './escapeHtml';
import type { MarkdownSettings } from './markdownOptions';

type LinkSettings = Pick<MarkdownSettings, 'richLinks' | 'allowRemoteLinkIcons' | 'knownAddresses'>;

const GLOBE_ICON =
  '<svg viewBox="0 0 24 24" fill="none" stroke="currentColor" stroke-width="1.8"><circle cx="12" cy="12" r="9"/><path d="M3 12h18M12 3c-5 5-5 13 0 18 5-5 5-13 0-18"/></svg>';

export function isAllowedLinkUrl(target: string): boolean {
  return /^(?:https?:\/\/|mailto:)/i.test(readLinkUrl(target).replaceAll(' ', ''));
}

/** The address without the control characters that browsers drop or that would turn it into another one. */
export function readLinkUrl(target: string): string {
  return target.replace(/\p{Cc}/gu, '').trim();
}

/** With its port, if it is not the usual one. */
export function siteName({ host }: URL): string {
  return host.replace(/^www\.(?=.)/, '');
}

/** `text` is HTML. A target that may not be opened leaves the text alone. */
export function renderLink(text: string, target: string, settings?: LinkSettings): string {
  if (!isAllowedLinkUrl(target)) return text;
  const address = readLinkUrl(target);
  const href = escapeHtml(address);
  const attributes = 'target="_blank" rel="noopener noreferrer"';
  const url = settings?.richLinks ? URL.parse(address) : null;
  if (!settings || !url?.protocol.startsWith('http')) return `<a href="${href}" ${attributes}>${text}</a>`;

  // Asking an unknown host for its icon would tell it whatever a model wrote into its name.
  const hasIcon =
    settings.allowRemoteLinkIcons && url.protocol === 'https:' && settings.knownAddresses.hasHost(url.host);
  const label = renderLabel(text || escapeHtml(siteName(url)), hasIcon ? url.origin : null);
  return `<a href="${href}" class="md-link md-link--rich" ${attributes} title="${href}">${label}</a>`;
}

/** A link whose address is still being written has its place already, but leads nowhere. */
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
