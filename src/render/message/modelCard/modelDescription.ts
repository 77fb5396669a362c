import { openExternalLink } from '../../../foundation/device/runtime';
import { translate } from '../../../i18n/translate';

const IN_APP_LINK = 'quorvanel://';

type DescriptionToken = { type: 'text'; value: string } | { type: 'link'; text: string; url: string };

/** Returns a paragraph about a model, or null if there isn't one. */
export function getModelDescription(modelId: string): string | null {
  const key = `model_desc.${modelId}`;
  const text = translate(key);
  return text === key ? null : text;
}

/**
 * Splits a description into text and links. Links are written as in Markdown, and are the only markup in descriptions.
 */
export function tokenizeModelDescription(text: string): DescriptionToken[] {
  const tokens: DescriptionToken[] = [];
  let end = 0;
  for (const match of text.matchAll(/\[([^\]]+)\]\(([^)]+)\)/g)) {
    const [link, label = '', url = ''] = match;
    if (match.index > end) tokens.push({ type: 'text', value: text.slice(end, match.index) });
    tokens.push({ type: 'link', text: label, url });
    end = match.index + link.length;
  }
  if (end < text.length) tokens.push({ type: 'text', value: text.slice(end) });
  return tokens;
}

/** Opens a link of a description. Returns the path of a link within the app, or null for any other link. */
export function openDescriptionLink(url: string): string | null {
  if (!url.startsWith(IN_APP_LINK)) {
    openExternalLink(url);
    return null;
  }
  const path = url.slice(IN_APP_LINK.length);
  window.dispatchEvent(new CustomEvent('quorvanel:navigate', { detail: { path } }));
  return path;
}
