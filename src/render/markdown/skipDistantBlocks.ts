/** Below this number, the browser lays out all blocks faster than it finds out which it could skip. */
const MANY_BLOCKS = 200;

/**
 * Lets the browser leave out the blocks of a long text that are far from the screen. Those that are on the page already
 * keep their height, so that nothing moves. To be called before the others come: to leave out what has been laid out takes
 * the browser longer for each block the more there are.
 */
export function skipDistantBlocks(container: HTMLElement, blockCount: number): void {
  if (blockCount <= MANY_BLOCKS || container.matches('.md-long')) return;
  const known = Array.from(container.children) as HTMLElement[];
  const heights = known.map((block) => block.offsetHeight);
  known.forEach((block, index) => {
    block.style.containIntrinsicHeight = `auto ${heights[index]}px`;
  });
  container.classList.add('md-long');
}
