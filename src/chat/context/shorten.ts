import { cutText } from '../../foundation/text/cutText';

/** Cuts a text to at most `maxChars` UTF-16 units, and then adds "…" to them. */
export function shorten(text: string, maxChars: number): string {
  return text.length > maxChars ? `${cutText(text, maxChars)}…` : text;
}
