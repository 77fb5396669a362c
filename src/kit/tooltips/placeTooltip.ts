/**
 * Calculates where a tooltip goes in two steps. Before rendering, `placeTooltip` picks a side from
 * an estimated height; afterwards, `correctTooltip` takes the measured box and changes the side or
 * shifts the tooltip if it is too close to an edge of the window. Both work in viewport pixels and
 * keep no state.
 */
const ESTIMATED_HEIGHT = 26;
const ANCHOR_GAP = 6;
const SIDE_GAP = 8;
const EDGE_INSET = 8;
const IGNORED_CHANGE = 0.25;

export type TooltipPlacement = 'auto' | 'above' | 'below' | 'left' | 'right';

/** The anchor point in viewport pixels. The stylesheet shifts the tooltip from there by its own size. */
export interface TooltipPosition {
  top: number;
  left: number;
  placement: Exclude<TooltipPlacement, 'auto'>;
}

type Box = Pick<DOMRect, 'top' | 'bottom' | 'left' | 'right' | 'width' | 'height'>;

/**
 * "auto" and "below" act alike: they give way to "above" with less than 26 + 6 + 8 = 40 px below
 * the trigger. The other placements are taken as given, without a look at the space.
 */
export function placeTooltip(trigger: Box, placement: TooltipPlacement, viewportHeight: number): TooltipPosition {
  if (placement === 'left' || placement === 'right') {
    return {
      top: trigger.top + trigger.height / 2,
      left: placement === 'left' ? trigger.left - SIDE_GAP : trigger.right + SIDE_GAP,
      placement,
    };
  }
  const left = trigger.left + trigger.width / 2;
  const spaceBelow = viewportHeight - trigger.bottom;
  if (placement === 'above' || spaceBelow < ESTIMATED_HEIGHT + ANCHOR_GAP + EDGE_INSET) {
    return { top: trigger.top - ANCHOR_GAP, left, placement: 'above' };
  }
  return { top: trigger.bottom + ANCHOR_GAP, left, placement: 'below' };
}

/** Moves a rendered tooltip back into the window. Returns the same object if it is already inside. */
export function correctTooltip(
  position: TooltipPosition,
  drawn: Box,
  trigger: Box,
  viewport: { width: number; height: number },
): TooltipPosition {
  if (position.placement === 'left' || position.placement === 'right') {
    let shift = 0;
    if (drawn.top < EDGE_INSET) shift = EDGE_INSET - drawn.top;
    else if (drawn.bottom > viewport.height - EDGE_INSET) shift = viewport.height - EDGE_INSET - drawn.bottom;
    return Math.abs(shift) < IGNORED_CHANGE ? position : { ...position, top: position.top + shift };
  }

  // The height is known only after rendering: several lines may not fit where one would.
  const neededHeight = drawn.height + ANCHOR_GAP + EDGE_INSET;
  // Changes sides only if the other one has enough space, or the tooltip would just be cut off
  // there instead. A height of 60 px needs more than 74.
  if (position.placement === 'above' && drawn.top < EDGE_INSET && viewport.height - trigger.bottom > neededHeight) {
    return { ...position, top: trigger.bottom + ANCHOR_GAP, placement: 'below' };
  }
  if (position.placement === 'below' && drawn.bottom > viewport.height - EDGE_INSET && trigger.top > neededHeight) {
    return { ...position, top: trigger.top - ANCHOR_GAP, placement: 'above' };
  }

  // `left` is the middle of the tooltip, so moving it by the overlap moves the edge by as much: an
  // edge at -20 adds 28. A tooltip too wide for both margins is centred in the window.
  let left = position.left;
  if (drawn.width >= Math.max(0, viewport.width - 2 * EDGE_INSET)) left = viewport.width / 2;
  else if (drawn.left < EDGE_INSET) left += EDGE_INSET - drawn.left;
  else if (drawn.right > viewport.width - EDGE_INSET) left -= drawn.right - (viewport.width - EDGE_INSET);
  return Math.abs(left - position.left) < IGNORED_CHANGE ? position : { ...position, left };
}
