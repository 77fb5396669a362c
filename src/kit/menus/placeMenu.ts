import { computePosition, flip, offset, shift, type VirtualElement } from '@floating-ui/dom';

const MARGIN = 8;
/** What a submenu stands out above its row, or below it: about its own padding. */
const BESIDE_OVERHANG = 4;

export interface MenuPlacement {
  /** "beside" is for a submenu: at the right of its row, or at the left where there is no room. */
  side?: 'bottom' | 'top' | 'beside';
  align?: 'start' | 'center' | 'end';
  /** In pixels, between the anchor and the menu. */
  gap?: number;
  /**
   * For a menu whose list scrolls, in pixels. Its side depends on these and not on how long the list is at the moment,
   * so it stays where it is when the list grows or shrinks.
   */
  height?: {
    max: number;
    /** Smaller than this it would be of no use, even if it then covers something. */
    min: number;
    /** With less room than this below, it looks for more above. `max` unless given. */
    enough?: number;
    /** How much more room there has to be above. */
    extraAbove?: number;
  };
  /** On the given side, whatever the room. */
  isSideFixed?: boolean;
}

/** Puts a menu with `position: fixed` at its anchor, on the side with room, and keeps it inside the window. */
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
