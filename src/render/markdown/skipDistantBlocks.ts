import { SINGLE_BLOCKS } from './divideIntoSections';
import type { MarkdownDocument } from './renderMarkdown';

/** In characters. Below this, the browser lays out everything faster than it finds out what it could skip. */
const LONG_TEXT = 50_000;

/**
 * Lets the browser skip the layout of blocks that are far from the screen, in a long text. Blocks that are on the page
 * already keep their height, so that nothing moves. Call it before the others are added: the more blocks are laid out
 * already, the longer the browser takes to skip them.
 */
export function skipDistantBlocks(container: HTMLElement, { source, blocks }: MarkdownDocument): void {
  if ((blocks.length <= SINGLE_BLOCKS && source.length <= LONG_TEXT) || container.matches('.md-long')) return;
  const known = Array.from(container.children) as HTMLElement[];
  const heights = known.map((block) => block.offsetHeight);
  known.forEach((block, index) => {
    block.style.containIntrinsicHeight = `auto ${heights[index]}px`;
  });
  container.classList.add('md-long');
}

const LINE_HEIGHT_PX = 28;
const CHARACTERS_IN_LINE = 80;
const CLOSED_CODE_HEIGHT_PX = 310;
/** Of the blocks in a section, only those that are higher are worth skipping by themselves. */
const TALL_BLOCK_PX = 1000;

/**
 * Guesses the height of an element that is not in the page yet, and answers it. Where many seem to be small, the browser
 * lays them all out to fill the screen.
 */
export function reserveHeight(element: Element): number {
  let height = 0;
  if (element.matches('.md-section')) {
    for (const block of element.children) {
      const blockHeight = reserveHeight(block);
      block.classList.toggle('md-tall', blockHeight > TALL_BLOCK_PX);
      height += blockHeight;
    }
  } else {
    height = guessHeight(element);
  }
  (element as HTMLElement).style.containIntrinsicHeight = `auto ${height}px`;
  return height;
}

function guessHeight(element: Element): number {
  if (element.matches('pre')) return CLOSED_CODE_HEIGHT_PX;
  const textLineCount = (element.textContent?.length ?? 0) / CHARACTERS_IN_LINE;
  return Math.round((element.querySelectorAll('p, li, tr, br').length + textLineCount + 1) * LINE_HEIGHT_PX);
}
