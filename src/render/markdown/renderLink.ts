import { escapeHtml, unescapeHtml } from './escapeHtml';

export interface LinkOptions {
  /** With the icon of its site. */
  rich?: boolean;
  /** "hostname" shows the site instead of the link's text. */
  labelMode?: 'hostname' | 'authored';
  /** Only when the site's own icon may be loaded from it. */
  loadRemoteIcon?: boolean;
}

const GLOBE_ICON =
  '<svg viewBox="0 0 24 24" fill="none" stroke="currentColor" stroke-width="1.8"><circle cx="12" cy="12" r="9"/><path d="M3 12h18M12 3c-5 5-5 13 0 18 5-5 5-13 0-18"/></svg>';

/** Takes escaped text, like all functions of this file. */
export function isAllowedLinkUrl(target: string): boolean {
  return /^(?:https?:\/\/|mailto:)/i.test(readLinkTarget(target).replaceAll(' ', ''));
}

/** The address without the control characters that browsers drop or that would turn it into another one. */
function readLinkTarget(target: string): string {
  return unescapeHtml(target)
    .replace(/\p{Cc}/gu, '')
    .trim();
}

/** `text` is HTML. A target that may not be opened leaves the text alone. */
export function renderLink(text: string, target: string, options: LinkOptions = {}): string {
  if (!isAllowedLinkUrl(target)) return text;
  const address = readLinkTarget(target);
  const href = escapeHtml(address);
  const url = options.rich && URL.canParse(address) ? new URL(address) : null;
  if (url?.protocol.startsWith('http')) return renderRichLink(text, href, url, options);
  return `<a href="${href}" target="_blank" rel="noopener noreferrer">${text}</a>`;
}

function renderRichLink(text: string, href: string, url: URL, options: LinkOptions): string {
  const site = escapeHtml(url.host.replace(/^www\./, ''));
  const label = options.labelMode === 'hostname' ? site : text || site;
  const favicon =
    options.loadRemoteIcon && url.protocol === 'https:'
      ? `<img class="md-link-favicon" src="${escapeHtml(url.origin)}/favicon.ico" alt="" loading="lazy" decoding="async" draggable="false" referrerpolicy="no-referrer" data-md-link-favicon>`
      : '';
  return (
    `<a href="${href}" class="md-link md-link--rich" target="_blank" rel="noopener noreferrer" title="${href}">` +
    `<span class="md-link-icon" aria-hidden="true" data-markdown-copy="exclude"><span class="md-link-icon-fallback">${GLOBE_ICON}</span>${favicon}</span>` +
    `<span class="md-link-label">${label}</span></a>`
  );
}
