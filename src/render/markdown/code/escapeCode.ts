import { escapeHtml } from '../escapeHtml';

const RIGHT_TO_LEFT = '\\u0590-\\u08ff\\ufb1d-\\ufdff\\ufe70-\\ufefc';
const LETTER = `[${RIGHT_TO_LEFT}]`;
/** Excludes quotes, operators and brackets, which separate parts of the code. */
const IN_SENTENCE = '[^\\n"\'`=+*/\\\\<>|&[\\]{}()$#@;]';
/** A sentence may contain words such as צה"ל, and a part in parentheses. */
const PHRASE = new RegExp(
  `${LETTER}(?:${IN_SENTENCE}|(?<=${LETTER})["'](?=${LETTER})|(?<= )\\(${IN_SENTENCE}*\\))*(?<=[${RIGHT_TO_LEFT})])`,
  'g',
);

/**
 * Escapes code, and gives it a class if there is one. Isolates its right-to-left phrases: the signs between two of them
 * would otherwise have their direction, too, and `["א", "ב"]` would look like `["ב", "א"]`.
 */
export function escapeCode(code: string, className?: string): string {
  const classAttribute = className ? ` class="${className}"` : '';
  const render = (text: string, direction = '') => {
    const attributes = classAttribute + direction;
    return attributes && text ? `<span${attributes}>${escapeHtml(text)}</span>` : escapeHtml(text);
  };
  // Faster than `matchAll` for the many pieces without any.
  if (code.search(PHRASE) < 0) return render(code);
  let html = '';
  let position = 0;
  for (const { 0: phrase, index } of code.matchAll(PHRASE)) {
    html += render(code.slice(position, index)) + render(phrase, ' dir="rtl"');
    position = index + phrase.length;
  }
  return html + render(code.slice(position));
}
