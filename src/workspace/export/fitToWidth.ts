/**
 * Fits wide tables and formulas to paper, where they can't scroll: cells break their words, and formulas get smaller.
 */
export function fitToWidth(exported: HTMLElement): void {
  for (const block of exported.querySelectorAll<HTMLElement>('.md-table-scroll, .math-block')) {
    const share = block.clientWidth / block.scrollWidth;
    if (share >= 1) continue;
    if (block.matches('.math-block')) block.style.fontSize = `${Math.floor(share * 100)}%`;
    else block.style.overflowWrap = 'anywhere';
  }
}
