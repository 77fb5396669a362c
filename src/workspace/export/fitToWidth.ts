/** Smaller text in a table would be hard to read. */
const SMALLEST_TABLE_PERCENT = 75;

/**
 * Fits wide tables and formulas to paper, where they can't scroll: they get smaller. If a table is still too wide, its
 * words are broken.
 */
export function fitToWidth(exported: HTMLElement): void {
  for (const block of exported.querySelectorAll<HTMLElement>('.md-table-scroll, .math-block')) {
    const percent = Math.floor((block.clientWidth / block.scrollWidth) * 100);
    if (percent >= 100) continue;
    const isTable = block.matches('.md-table-scroll');
    block.style.fontSize = `${isTable ? Math.max(percent, SMALLEST_TABLE_PERCENT) : percent}%`;
    if (isTable && block.scrollWidth > block.clientWidth) block.style.overflowWrap = 'anywhere';
  }
}
