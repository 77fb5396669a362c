import type { Block } from './syntax/blocks';

const LETTER = '\\u0590-\\u08ff\\ufb1d-\\ufdff\\ufe70-\\ufefc';
const RIGHT_TO_LEFT = new RegExp(`[${LETTER}]`);
const LEFT_TO_RIGHT = new RegExp(`(?![${LETTER}])\\p{L}`, 'u');

/** Code, addresses and entities have no influence on the direction of the sentence around them. */
const NO_WORDS = /(`{3,}|~{3,})[\s\S]*?(?:\1|$)|`[^`\n]*`|\]\([^\s)]*|https?:\S+|&[a-z\d#]+;/gi;
/** In characters. */
const BEGINNING = 1000;
/** In letters. A sentence in Arabic may begin with a name such as "Visual Studio Code". */
const LONGEST_NAME = 20;

/**
 * Whether the text is in a right-to-left script. Its first letter decides, so that it keeps its side while it grows.
 */
export function isRightToLeft(text: string): boolean {
  return isBegunBy(text, 1);
}

/** Whether a block is in a right-to-left script. `isWithin` tells whether the text around it is. */
export function isBlockRightToLeft(block: Block, isWithin: boolean): boolean {
  return isBegunBy(firstWords(block), isWithin ? LONGEST_NAME : 1);
}

function isBegunBy(text: string, letterCount: number): boolean {
  const beginning = text.slice(0, BEGINNING);
  if (!RIGHT_TO_LEFT.test(beginning)) return false;
  const letters = beginning.replace(NO_WORDS, ' ').match(/\p{L}/gu) ?? [];
  return letters.slice(0, letterCount).some((letter) => RIGHT_TO_LEFT.test(letter));
}

function firstWords(block: Block): string {
  switch (block.type) {
    case 'paragraph':
    case 'heading':
    case 'plain':
      return block.text;
    case 'table':
      return block.rows[0] ?? '';
    case 'quote':
      return firstWordsOf(block.blocks);
    case 'list':
      return firstWordsOf(block.items.flatMap((item) => item.blocks));
    default:
      return '';
  }
}

function firstWordsOf(blocks: readonly Block[]): string {
  for (const block of blocks) {
    const words = firstWords(block);
    if (words !== '') return words;
  }
  return '';
}

/**
 * Isolates the text of an item or cell that is wholly in another direction than the block around it. Otherwise its
 * punctuation marks would be on the wrong side. `html` is the rendered `text`.
 */
export function isolateWords(html: string, text: string, isWithinRightToLeft: boolean): string {
  if (!isWithinRightToLeft && !RIGHT_TO_LEFT.test(text)) return html;
  const words = text.replace(NO_WORDS, ' ');
  const [own, other] = isWithinRightToLeft ? [RIGHT_TO_LEFT, LEFT_TO_RIGHT] : [LEFT_TO_RIGHT, RIGHT_TO_LEFT];
  return other.test(words) && !own.test(words) ? `<bdi>${html}</bdi>` : html;
}
