/**
 * Scores how well a typed query fits a text, so that suggestions can be ranked and their matched
 * letters highlighted. fuzzyMatch walks through the query once, and findCharacter picks a position
 * after the previous match for each character. With "nc" in "new chat", n scores 10 + 12 and c
 * scores 10 + 6; six extra characters cost 0.9, which gives 37.1 and the indices 0 and 4.
 */
interface FuzzyMatch {
  /** Higher is better. */
  score: number;
  /** The matched positions, in order. */
  indices: number[];
}

const MATCH = 10;
const AT_TEXT_START = 12;
const AT_WORD_START = 6;
const DIRECTLY_AFTER_PREVIOUS = 8;
const PER_EXTRA_CHARACTER = 0.15;

/** Finds the letters of a lower-case query in a text, in order but not necessarily together. Prefers word starts. */
export function fuzzyMatch(query: string, text: string): FuzzyMatch | null {
  const lowerCase = text.toLowerCase();
  const indices: number[] = [];
  let score = 0;

  for (const character of query) {
    const previous = indices.at(-1) ?? -1;
    const position = findCharacter(lowerCase, character, previous + 1);
    if (position < 0) return null;
    score += MATCH;
    if (position === 0) score += AT_TEXT_START;
    else if (isWordStart(lowerCase, position)) score += AT_WORD_START;
    // The length check matters for the first character: previous is -1 then, so a match at 0 would
    // count as directly after it.
    if (indices.length > 0 && position === previous + 1) score += DIRECTLY_AFTER_PREVIOUS;
    indices.push(position);
  }
  return { score: score - PER_EXTRA_CHARACTER * (text.length - query.length), indices };
}

/**
 * Takes the next occurrence at a word start, even if a nearer one exists: for c from 1 in "search
 * chat" it is 7, not 4. Without a word start the nearest counts, and -1 means there is none.
 */
function findCharacter(text: string, character: string, from: number): number {
  let position = text.indexOf(character, from);
  const first = position;
  while (position >= 0 && !isWordStart(text, position)) position = text.indexOf(character, position + 1);
  return position >= 0 ? position : first;
}

function isWordStart(text: string, position: number): boolean {
  return position === 0 || ' -_/'.includes(text.charAt(position - 1));
}
