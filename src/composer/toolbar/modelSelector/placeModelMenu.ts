const MARGIN = 8;
const MIN_HEIGHT = 120;
const MAX_WIDTH = 300;
/** Opening upward has to be worth it. */
const EXTRA_ROOM_ABOVE = 48;
const SUBMENU_OVERLAP = 2;
const SUBMENU_BELOW_ROW = 4;

type Rect = Pick<DOMRect, 'top' | 'bottom' | 'left' | 'right'>;

interface Size {
  width: number;
  height: number;
}

/** Inline styles for an element with `position: fixed`. */
export interface MenuPlace {
  top?: number;
  bottom?: number;
  left?: number;
  right?: number;
  maxHeight: number;
}

export interface MainMenuOptions {
  maxHeight: number;
  offsetY?: number;
  align?: 'start' | 'end';
  forceDirection?: 'up' | 'down';
}

export function placeMainMenu(
  trigger: Rect,
  viewport: Size,
  { maxHeight, offsetY = 6, align = 'start', forceDirection }: MainMenuOptions,
): MenuPlace {
  const roomBelow = viewport.height - trigger.bottom - offsetY - MARGIN;
  const roomAbove = trigger.top - offsetY - MARGIN;
  const opensUp = roomBelow < maxHeight && roomAbove > roomBelow + EXTRA_ROOM_ABOVE;
  const direction = forceDirection ?? (opensUp ? 'up' : 'down');
  const room = direction === 'up' ? roomAbove : roomBelow;
  return {
    ...(direction === 'up' ? { bottom: viewport.height - trigger.top + offsetY } : { top: trigger.bottom + offsetY }),
    ...(align === 'end'
      ? { right: Math.max(MARGIN, viewport.width - trigger.right) }
      : { left: Math.max(MARGIN, Math.min(trigger.left, viewport.width - MAX_WIDTH - MARGIN)) }),
    maxHeight: forceDirection ? maxHeight : Math.min(maxHeight, Math.max(MIN_HEIGHT, room)),
  };
}

/** Beside the main menu, from the lower edge of its row upward. */
export function placeSubmenu(
  menu: Rect,
  row: Rect,
  viewport: Size,
  { width, maxHeight }: { width: number; maxHeight: number },
): MenuPlace & { side: 'left' | 'right' } {
  const toTheRight = menu.right - SUBMENU_OVERLAP;
  const toTheLeft = menu.left - width + SUBMENU_OVERLAP;
  const isLeft = toTheRight + width > viewport.width - MARGIN && toTheLeft >= MARGIN;
  const left = isLeft ? toTheLeft : toTheRight;
  return {
    side: isLeft ? 'left' : 'right',
    left: Math.max(MARGIN, Math.min(left, viewport.width - width - MARGIN)),
    bottom: viewport.height - row.bottom - SUBMENU_BELOW_ROW,
    maxHeight: Math.min(maxHeight, Math.max(MIN_HEIGHT, row.bottom - MARGIN)),
  };
}
