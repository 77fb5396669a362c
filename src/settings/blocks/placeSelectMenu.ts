const MARGIN = 8;
const GAP = 4;
const MAX_HEIGHT = 260;
const MIN_HEIGHT = 140;
/** With less room than this below the trigger, the menu looks for more above it. */
const ENOUGH_HEIGHT = 240;

/** In viewport pixels: either `top` or `bottom`, which counts from the window's lower edge. */
export interface SelectMenuPlace {
  left: number;
  top?: number;
  bottom?: number;
  maxHeight: number;
}

/** Where the menu of a select goes: below its trigger or above it, flush with its right edge, inside the window. */
export function placeSelectMenu(
  trigger: Pick<DOMRect, 'top' | 'bottom' | 'right'>,
  menuWidth: number,
  viewport: { width: number; height: number },
): SelectMenuPlace {
  const spaceBelow = viewport.height - trigger.bottom - MARGIN;
  const spaceAbove = trigger.top - MARGIN;
  const goesUp = spaceBelow < ENOUGH_HEIGHT && spaceAbove > spaceBelow;
  return {
    left: Math.min(Math.max(MARGIN, trigger.right - menuWidth), viewport.width - MARGIN - menuWidth),
    ...(goesUp ? { bottom: viewport.height - trigger.top + GAP } : { top: trigger.bottom + GAP }),
    maxHeight: Math.max(MIN_HEIGHT, Math.min(MAX_HEIGHT, (goesUp ? spaceAbove : spaceBelow) - GAP)),
  };
}
