const GAP = 4;
const BESIDE_GAP = 6;
const MARGIN = 8;

/** "beside" is for a submenu: at the right of its row, or at the left where there is no room. */
export type PopoverPlacement = 'bottom' | 'top' | 'beside';

export interface PopoverAnchor {
  top: number;
  bottom: number;
  left: number;
  right: number;
}

interface Size {
  width: number;
  height: number;
}

/** Where a menu of this size goes, in viewport pixels: at its anchor, on the side with room, inside the window. */
export function placePopover(
  anchor: PopoverAnchor,
  menu: Size,
  viewport: Size,
  placement: PopoverPlacement,
  align: 'start' | 'end',
): { top: number; left: number } {
  if (placement === 'beside') {
    const right = anchor.right + BESIDE_GAP;
    const fits = right + menu.width <= viewport.width - MARGIN;
    return {
      top: clampToMargin(anchor.top - GAP, menu.height, viewport.height),
      left: clampToMargin(fits ? right : anchor.left - menu.width - BESIDE_GAP, menu.width, viewport.width),
    };
  }
  const above = anchor.top - menu.height - GAP;
  const below = anchor.bottom + GAP;
  const fitsAbove = above >= MARGIN;
  const fitsBelow = below + menu.height <= viewport.height - MARGIN;
  const goesAbove = placement === 'top' ? fitsAbove : !fitsBelow && fitsAbove;

  return {
    top: clampToMargin(goesAbove ? above : below, menu.height, viewport.height),
    left: clampToMargin(align === 'end' ? anchor.right - menu.width : anchor.left, menu.width, viewport.width),
  };
}

/** A menu larger than the window starts at the margin, so that its beginning stays in reach. */
function clampToMargin(start: number, size: number, available: number): number {
  return Math.max(MARGIN, Math.min(start, available - size - MARGIN));
}
