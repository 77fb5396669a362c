/** Below this number, the browser lays out all blocks faster than it finds out which it could skip. */
const MANY_BLOCKS = 200;

/**
 * Lets the browser skip the layout of blocks that are far from the screen, in a long text. Blocks that are on the page
 * already keep their height, so that nothing moves. Call it before the others are added: the more blocks are laid out
 * already, the longer the browser takes to skip them.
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
