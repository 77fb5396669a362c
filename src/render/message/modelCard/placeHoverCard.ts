/**
 * Computes where a hover card goes, from rectangles alone and without touching the page. The
 * card's size is first reduced to fit the boundary, then four candidate places are moved inside
 * it, and the one that overlaps the trigger and the protected areas least wins.
 */
export interface HoverCardRect {
  top: number;
  right: number;
  bottom: number;
  left: number;
}

/** All values are in window pixels. */
export interface HoverCardPlacementRequest {
  triggerRect: HoverCardRect;
  /** Other areas that the card should not cover. */
  protectedRects?: readonly HoverCardRect[];
  cardWidth: number;
  cardHeight: number;
  viewport: { width: number; height: number };
  /** The card stays inside this area and inside the window. */
  boundaryRect?: HoverCardRect;
  margin?: number;
  gap?: number;
}

/** Returns the position of a card: below its trigger, or else where it covers the least. */
export function placeHoverCard(request: HoverCardPlacementRequest): { top: number; left: number } {
  const { triggerRect: trigger, protectedRects = [], viewport, boundaryRect, margin = 8, gap = 4 } = request;
  const boundary = {
    top: Math.max(0, boundaryRect?.top ?? 0),
    right: Math.min(viewport.width, boundaryRect?.right ?? viewport.width),
    bottom: Math.min(viewport.height, boundaryRect?.bottom ?? viewport.height),
    left: Math.max(0, boundaryRect?.left ?? 0),
  };
  // The reduced size serves only the calculation, since the result holds just a position. A column
  // 200 wide leaves 200 - 16 = 184.
  const width = Math.min(request.cardWidth, Math.max(0, boundary.right - boundary.left - 2 * margin));
  const height = Math.min(request.cardHeight, Math.max(0, boundary.bottom - boundary.top - 2 * margin));

  const avoided = [trigger, ...protectedRects];
  // Above and below, the card must clear all avoided areas. The places at the sides start from the
  // trigger alone.
  const upper = Math.min(...avoided.map((rect) => rect.top));
  const lower = Math.max(...avoided.map((rect) => rect.bottom));
  const places = [
    { top: lower + gap, left: trigger.left },
    { top: upper - height - gap, left: trigger.left },
    { top: trigger.top, left: trigger.right + gap },
    { top: trigger.top, left: trigger.left - width - gap },
  ].map(({ top, left }) => ({
    top: clamp(top, boundary.top + margin, boundary.bottom - margin - height),
    left: clamp(left, boundary.left + margin, boundary.right - margin - width),
  }));

  // Overlap is measured after clamping, which can push a card back over its trigger.
  const covered = places.map(({ top, left }) => {
    const card = { top, left, right: left + width, bottom: top + height };
    return avoided.reduce((sum, rect) => sum + overlapArea(card, rect, gap), 0);
  });
  // `indexOf` finds the first minimum, so the order of `places` settles ties: below, above, right,
  // left.
  return places[covered.indexOf(Math.min(...covered))] ?? { top: 0, left: 0 };
}

/** Returns `low` if it is greater than `high`. */
function clamp(value: number, low: number, high: number): number {
  return Math.max(low, Math.min(value, high));
}

function overlapArea(card: HoverCardRect, rect: HoverCardRect, gap: number): number {
  const width = Math.min(card.right, rect.right + gap) - Math.max(card.left, rect.left - gap);
  const height = Math.min(card.bottom, rect.bottom + gap) - Math.max(card.top, rect.top - gap);
  // Each side is limited to zero before multiplying, or two negative sides would give a positive
  // area.
  return Math.max(0, width) * Math.max(0, height);
}
