/** In characters. No word of a language is longer, and few addresses are. */
const LONGEST_USUAL_WORD = 200;
const PIECE_LENGTH = 100;

/** Han, kana and Hangul need no blanks: a line can break between any two of them. */
const SIGN = '[^\\s\\u2e80-\\ud7ff\\uf900-\\ufaff\\ufe30-\\ufe4f\\uff00-\\uffef]';
const LONG_WORDS = new RegExp(`${SIGN}{${LONGEST_USUAL_WORD},}`, 'gu');
/** Marks stay with their letter, and the parts of an emoji with each other. */
const PIECES = new RegExp(
  `${SIGN}{${PIECE_LENGTH},}?(?<!\\u200d)(?![\\p{M}\\p{Emoji_Modifier}\\u200d])|${SIGN}+`,
  'gu',
);

/**
 * Divides very long words, as models write when they get stuck. Where letters are drawn in pairs or joined, the browser
 * lays out a word again from its beginning for every line that it fills: 40,000 characters take it ten seconds. Each
 * piece that stands in an element of its own is laid out on its own, and looks the same. Text without such words is one
 * piece.
 */
export function splitLongWords(text: string): string[] {
  if (text.length < LONGEST_USUAL_WORD) return [text];
  const pieces: string[] = [];
  let position = 0;
  for (const { 0: word, index } of text.matchAll(LONG_WORDS)) {
    if (index > position) pieces.push(text.slice(position, index));
    pieces.push(...(word.match(PIECES) ?? []));
    position = index + word.length;
  }
  if (position < text.length) pieces.push(text.slice(position));
  return pieces;
}
