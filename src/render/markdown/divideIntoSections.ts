/** So many blocks at the beginning of a text stand by themselves. No reply that a model usually writes has more. */
export const SINGLE_BLOCKS = 200;
const BLOCKS_IN_SECTION = 20;

/**
 * The HTML of the elements on the page: the first blocks, then sections of many. The browser looks at every element of a
 * long text in every frame, to skip those that are far from the screen. Of an earlier version of the text, whose first
 * `settledCount` blocks have not changed, whole sections are kept.
 */
export function divideIntoSections(
  blocks: readonly string[],
  earlier: readonly string[],
  settledCount: number,
): string[] {
  const settledSections = Math.max(0, Math.floor((settledCount - SINGLE_BLOCKS) / BLOCKS_IN_SECTION));
  const elements = earlier.slice(0, Math.min(settledCount, SINGLE_BLOCKS) + settledSections);
  elements.push(...blocks.slice(elements.length, SINGLE_BLOCKS));
  for (
    let start = SINGLE_BLOCKS + settledSections * BLOCKS_IN_SECTION;
    start < blocks.length;
    start += BLOCKS_IN_SECTION
  ) {
    elements.push(`<div class="md-section">${blocks.slice(start, start + BLOCKS_IN_SECTION).join('\n')}</div>`);
  }
  return elements;
}
