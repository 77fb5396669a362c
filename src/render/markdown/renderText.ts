import { splitLongWords } from '../../foundation/text/splitLongWords';
import { escapeHtml } from './escapeHtml';

/** The HTML of words without any marks. */
export function renderText(text: string): string {
  const pieces = splitLongWords(text);
  return pieces.length > 1 ? pieces.map((piece) => `<span>${escapeHtml(piece)}</span>`).join('') : escapeHtml(text);
}
