import { splitLongWords } from '../foundation/text/splitLongWords';

/** Renders plain text of any length. Splits very long words, which browsers lay out slowly. */
export function PlainText({ text }: { text: string }) {
  const pieces = splitLongWords(text);
  if (pieces.length === 1) return text;
  // biome-ignore lint/suspicious/noArrayIndexKey: the pieces have no state, and the text only grows at its end
  return pieces.map((piece, index) => <span key={index}>{piece}</span>);
}
