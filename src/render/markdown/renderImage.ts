/*
 * Decides whether a Markdown image becomes text, a link, a button or an `<img>`. The scheme is
 * tested first, then the setting for local or remote images, and last whether a remote address is
 * among the known ones; otherwise the image waits for a click.
 */
import { escapeHtml } from './escapeHtml';
import type { MarkdownSettings } from './markdownOptions';
import { readLinkUrl, renderLink } from './renderLink';

const PICTURE_ICON =
  '<svg viewBox="0 0 24 24" fill="none" stroke="currentColor" stroke-width="1.8" stroke-linecap="round" stroke-linejoin="round" aria-hidden="true"><rect x="3" y="4" width="18" height="16" rx="2"/><circle cx="8.5" cy="9.5" r="1.5"/><path d="m5 18 5-5 3 3 3-3 4 4"/></svg>';

/**
 * Renders an image. `label` is the HTML of its alternative text, which takes its place if the image may not be shown.
 */
export function renderImage(label: string, target: string, title: string | null, settings: MarkdownSettings): string {
  // Strips tags so that the label fits into an attribute, but keeps the alternative text of inner
  // images. Entities stay escaped, so the result mustn't be escaped again.
  const text = label.replace(/<img [^>]*alt="([^"]*)"[^>]*>|<[^>]*>/g, (_, alt?: string) => alt ?? '');
  const address = readLinkUrl(target);
  const isLocal = address.startsWith('blob:');
  if (!isLocal && !/^https?:\/\//i.test(address)) return text;
  if (!(isLocal ? settings.allowLocalImages : settings.allowRemoteImages)) {
    return renderLink(text || escapeHtml(address), address);
  }

  // `#width=500` is a size, not part of the address, and is removed before the lookup. Widths are
  // limited: 20 becomes 80, and 9999 becomes 4096.
  const width = /#width=(\d{1,4})$/.exec(address);
  const source = width ? address.slice(0, width.index) : address;
  if (!isLocal && !settings.knownAddresses.has(source)) return renderHeldImage(text, source);
  const style = width ? ` style="width:${Math.min(4096, Math.max(80, Number(width[1])))}px"` : '';
  const tooltip = title === null ? '' : ` title="${escapeHtml(title)}"`;
  return `<img class="md-image" src="${escapeHtml(source)}" alt="${text}"${tooltip} loading="lazy" referrerpolicy="no-referrer"${style}>`;
}

/** Renders a button that loads the image when the user clicks it. */
function renderHeldImage(text: string, address: string): string {
  // An address that can't be parsed is shown whole.
  const host = escapeHtml(URL.parse(address)?.host ?? address);
  return (
    `<button type="button" class="md-held-image" data-image="${escapeHtml(address)}" title="${escapeHtml(address)}">` +
    `${PICTURE_ICON}${text && `<span>${text}</span>`}<span class="md-held-image-host">${host}</span></button>`
  );
}
