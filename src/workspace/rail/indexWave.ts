// The dashes of the index grow like a wave under the pointer. Positions are counted in rows, and may be between two
// rows.

const INDEX_DASH_MIN_PX = 6;
const INDEX_DASH_MAX_PX = 24;
const INDEX_FALLOFF_SIGMA = 1.65;
/** The pointer still counts this far above the first row and below the last one. */
const INDEX_HIT_SLOP_PX = 4;

type Box = Pick<DOMRect, 'top' | 'bottom' | 'left' | 'right'>;

/** Returns the pointer's position among the rows, or null outside of them. */
export function pointerPosition(
  pointer: { x: number; y: number },
  area: Box,
  first: Box,
  last: Box,
  count: number,
): number | null {
  const top = Math.max(area.top, first.top - INDEX_HIT_SLOP_PX);
  const bottom = Math.min(area.bottom, last.bottom + INDEX_HIT_SLOP_PX);
  const isInside = pointer.x >= area.left && pointer.x <= area.right && pointer.y >= top && pointer.y <= bottom;
  if (!isInside) return null;
  const pitch = Math.max(1, first.bottom - first.top);
  const position = (pointer.y - (first.top + first.bottom) / 2) / pitch;
  return Math.min(Math.max(position, 0), count - 1);
}

/** Returns the look of a row. Without a pointer, only the active row stands out. */
export function dashLook(row: number, position: number | null, isActive: boolean): { width: number; opacity: number } {
  if (position === null) return { width: INDEX_DASH_MIN_PX, opacity: isActive ? 0.78 : 0.22 };
  const closeness = Math.exp(-((row - position) ** 2) / (2 * INDEX_FALLOFF_SIGMA ** 2));
  return {
    width: rounded(INDEX_DASH_MIN_PX + (INDEX_DASH_MAX_PX - INDEX_DASH_MIN_PX) * closeness, 10),
    opacity: row === Math.round(position) ? 0.82 : rounded(0.22 + 0.12 * closeness, 100),
  };
}

/** Rounded, so that rows far from the pointer keep the same look and don't render again. */
function rounded(value: number, steps: number): number {
  return Math.round(value * steps) / steps;
}
