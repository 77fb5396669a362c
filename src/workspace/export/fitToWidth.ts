/** On the page wide tables and formulas scroll. On paper, cells break their words and formulas get smaller instead. */
export function fitToWidth(exported: HTMLElement): void {
  for (const block of exported.querySelectorAll<HTMLElement>('.md-table-scroll, .math-block')) {
    const share = block.clientWidth / block.scrollWidth;
    if (share >= 1) continue;
    if (block.matches('.math-block')) block.style.fontSize = `${Math.floor(share * 100)}%`;
    else block.style.overflowWrap = 'anywhere';
  }
}
