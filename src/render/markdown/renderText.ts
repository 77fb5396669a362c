import { splitLongWords } from '../../foundation/text/splitLongWords';
import { escapeHtml } from './escapeHtml';

/** Returns the HTML of text without any marks. Splits very long words, which browsers lay out slowly. */
export function renderText(text: string, toHtml: (text: string) => string = escapeHtml): string {
  const pieces = splitLongWords(text);
  return pieces.length > 1 ? pieces.map((piece) => `<span>${toHtml(piece)}</span>`).join('') : toHtml(text);
}
