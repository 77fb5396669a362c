/** In characters. No word of a language is longer, and few URLs are. */
const LONGEST_USUAL_WORD = 200;
const PIECE_LENGTH = 100;

/** Excludes Han, kana and Hangul, which need no spaces: a line can break between any two of their characters. */
const SIGN = '[^\\s\\u2e80-\\ud7ff\\uf900-\\ufaff\\ufe30-\\ufe4f\\uff00-\\uffef]';
const LONG_WORDS = new RegExp(`${SIGN}{${LONGEST_USUAL_WORD},}`, 'gu');
/** Keeps combining marks with their letter, and the parts of an emoji together. */
const PIECES = new RegExp(
  `${SIGN}{${PIECE_LENGTH},}?(?<!\\u200d)(?![\\p{M}\\p{Emoji_Modifier}\\u200d])|${SIGN}+`,
  'gu',
);

/**
 * Splits very long words, such as a model writes when it gets stuck. In fonts with kerning or ligatures, the browser
 * lays out a word again from its beginning for every line that it fills: 40,000 characters take ten seconds. Put each
 * piece into its own element: it is then laid out separately, and looks the same. Text without such words is returned
 * as one piece.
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
