import { translate } from '../../i18n/translate';

export type DescriptionToken = { type: 'text'; value: string } | { type: 'link'; text: string; url: string };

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
