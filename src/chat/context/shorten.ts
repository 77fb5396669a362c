import { cutText } from '../../foundation/text/cutText';

/** Cuts a text to `maxChars` UTF-16 units and appends "…", which isn't included in the limit. */
export function shorten(text: string, maxChars: number): string {
  return text.length > maxChars ? `${cutText(text, maxChars)}…` : text;
}
