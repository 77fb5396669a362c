import { splitLongWords } from '../foundation/text/splitLongWords';

/** Words that somebody wrote or a program put out, of any length, without marks. */
export function PlainText({ text }: { text: string }) {
  const pieces = splitLongWords(text);
  if (pieces.length === 1) return text;
  // biome-ignore lint/suspicious/noArrayIndexKey: they have no state, and a text only grows at its end
  return pieces.map((piece, index) => <span key={index}>{piece}</span>);
}
