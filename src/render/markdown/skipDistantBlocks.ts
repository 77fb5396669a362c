import { SINGLE_BLOCKS } from './divideIntoSections';
import type { MarkdownDocument } from './renderMarkdown';

/** In characters. The browser lays out a shorter text faster than it finds out what it could skip. */
const LONG_TEXT = 50_000;

/**
 * Lets the browser skip the layout of blocks in a long text that are far from the screen. Blocks already on the page
 * keep their height, so that nothing moves. Call this before adding the other blocks: the more blocks are laid out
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
/** A block in a section is skipped separately only if it is higher than this. */
const TALL_BLOCK_PX = 1000;

/**
 * Estimates and returns the height of an element that isn't on the page yet. If many elements seemed small, the browser
 * would lay them all out to fill the screen.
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
