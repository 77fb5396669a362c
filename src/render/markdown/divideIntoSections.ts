import type { Piece } from './pieces';

/** How many blocks at the beginning of a text aren't grouped. Models usually don't write replies with more. */
export const SINGLE_BLOCKS = 200;
const BLOCKS_IN_SECTION = 20;

/**
 * Returns the elements on the page: the first blocks, then sections of several blocks. In every frame, the
 * browser checks each element of a long text to skip those that are far from the screen, so there must be few. Sections
 * of an `earlier` version of the text are reused if they belong to its first `settledCount` blocks, which haven't
 * changed.
 */
export function divideIntoSections(blocks: readonly Piece[], earlier: readonly Piece[], settledCount: number): Piece[] {
  const settledSections = Math.max(0, Math.floor((settledCount - SINGLE_BLOCKS) / BLOCKS_IN_SECTION));
  const elements = earlier.slice(0, Math.min(settledCount, SINGLE_BLOCKS) + settledSections);
  elements.push(...blocks.slice(elements.length, SINGLE_BLOCKS));
  for (
    let start = SINGLE_BLOCKS + settledSections * BLOCKS_IN_SECTION;
    start < blocks.length;
    start += BLOCKS_IN_SECTION
  ) {
    const section = blocks.slice(start, start + BLOCKS_IN_SECTION);
    const html = section.map((block) => block.html).join('\n');
    elements.push({ html: `<div class="md-section">${html}</div>`, code: section.flatMap((block) => block.code) });
  }
  return elements;
}
