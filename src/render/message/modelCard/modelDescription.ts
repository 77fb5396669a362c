import { openExternalLink } from '../../../foundation/device/runtime';
import { translate } from '../../../i18n/translate';

const IN_APP_LINK = 'quorvanel://';

type DescriptionToken = { type: 'text'; value: string } | { type: 'link'; text: string; url: string };

/** One paragraph about a model, or null for a model that we have no text on. */
export function getModelDescription(modelId: string): string | null {
  const key = `model_desc.${modelId}`;
  const text = translate(key);
  return text === key ? null : text;
}

/** Descriptions know one kind of markup: links, written as in Markdown. */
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

/** Follows a link of such a text. Answers the path of one that leads to a place in the app, else null. */
export function openDescriptionLink(url: string): string | null {
  if (!url.startsWith(IN_APP_LINK)) {
    openExternalLink(url);
    return null;
  }
  const path = url.slice(IN_APP_LINK.length);
  window.dispatchEvent(new CustomEvent('quorvanel:navigate', { detail: { path } }));
  return path;
}
