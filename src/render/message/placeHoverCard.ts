export interface HoverCardRect {
  top: number;
  right: number;
  bottom: number;
  left: number;
}

/** All in window pixels. */
export interface HoverCardPlacementRequest {
  triggerRect: HoverCardRect;
  /** Further places that the card should not cover. */
  protectedRects?: readonly HoverCardRect[];
  cardWidth: number;
  cardHeight: number;
  viewport: { width: number; height: number };
  /** The card stays inside this, besides the window. */
  boundaryRect?: HoverCardRect;
  margin?: number;
  gap?: number;
}

export function placeHoverCard(_request: HoverCardPlacementRequest): { top: number; left: number } {
  throw new Error('placeHoverCard is not built yet');
}
