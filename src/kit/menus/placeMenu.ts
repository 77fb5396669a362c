import { computePosition, flip, offset, shift, type VirtualElement } from '@floating-ui/dom';

const MARGIN = 8;
/** How far a submenu extends beyond the top or bottom edge of its row: about its own padding. */
const BESIDE_OVERHANG = 4;

export interface MenuPlacement {
  /** "beside" is for submenus: at the right of the row, or at the left if there is no space. */
  side?: 'bottom' | 'top' | 'beside';
  align?: 'start' | 'center' | 'end';
  /** In pixels, between the anchor and the menu. */
  gap?: number;
  /**
   * For a menu with a scrolling list, in pixels. The side depends on these numbers, not on the current length of the
   * list, so the menu stays where it is when the list grows or shrinks.
   */
  height?: {
    max: number;
    /** The smallest useful height, kept even if the menu then covers something. */
    min: number;
    /** With less space than this below, the menu may open above. Default: `max`. */
    enough?: number;
    /** How much more space there has to be above than below. */
    extraAbove?: number;
  };
  /** Always uses the given side, regardless of the space. */
  isSideFixed?: boolean;
}

/**
 * Places a menu with `position: fixed` at its anchor, on a side with enough space, and keeps it inside the window.
 * Resolves to the side.
 */
export async function placeMenu(
  anchor: VirtualElement,
  menu: HTMLElement,
  { side = 'bottom', align = 'start', gap = 4, height, isSideFixed = false }: MenuPlacement,
): Promise<'bottom' | 'top' | 'left' | 'right'> {
  const { top, bottom } = anchor.getBoundingClientRect();
  const roomAbove = top - gap - MARGIN;
  const roomBelow = window.innerHeight - bottom - gap - MARGIN;

  function goesUp(): boolean {
    if (isSideFixed) return side === 'top';
    if (height) return roomBelow < (height.enough ?? height.max) && roomAbove > roomBelow + (height.extraAbove ?? 0);
    const fitsAbove = menu.offsetHeight <= roomAbove;
    return side === 'top' ? fitsAbove : fitsAbove && menu.offsetHeight > roomBelow;
  }
  const isBeside = side === 'beside';
  const vertical = goesUp() ? 'top' : 'bottom';

  if (height) {
    const roomBeside = align === 'end' ? bottom - MARGIN : window.innerHeight - top - MARGIN;
    const room = isBeside ? roomBeside : vertical === 'top' ? roomAbove : roomBelow;
    menu.style.maxHeight = `${isSideFixed ? height.max : Math.min(height.max, Math.max(height.min, room))}px`;
  }

  const preferred = isBeside ? 'right' : vertical;
  const { x, y, placement } = await computePosition(anchor, menu, {
    strategy: 'fixed',
    placement: align === 'center' ? preferred : `${preferred}-${align}`,
    middleware: [
      offset({ mainAxis: gap, alignmentAxis: isBeside ? -BESIDE_OVERHANG : 0 }),
      isBeside && flip({ padding: MARGIN, crossAxis: false, fallbackStrategy: 'initialPlacement' }),
      shift({ padding: MARGIN, crossAxis: !isSideFixed }),
    ],
  });
  Object.assign(menu.style, { left: `${x}px`, top: `${y}px` });
  return placement.split('-')[0] as 'bottom' | 'top' | 'left' | 'right';
}
