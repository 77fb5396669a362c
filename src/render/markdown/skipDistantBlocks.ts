/** Below this number, the browser lays out all blocks faster than it finds out which it could skip. */
const MANY_BLOCKS = 200;

/**
 * Lets the browser leave out the blocks of a long text that are far from the screen. Those that were on the page already
 * keep their height, so that nothing moves.
 */
export function skipDistantBlocks(container: HTMLElement, knownBlockCount: number): void {
  if (container.childElementCount <= MANY_BLOCKS || container.matches('.md-long')) return;
  const known = (Array.from(container.children) as HTMLElement[]).slice(0, knownBlockCount);
  const heights = known.map((block) => block.offsetHeight);
  known.forEach((block, index) => {
    block.style.containIntrinsicHeight = `auto ${heights[index]}px`;
  });
  container.classList.add('md-long');
}
