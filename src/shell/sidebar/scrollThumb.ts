const MIN_HEIGHT = 40;
const MAX_HEIGHT = 132;
const MAX_SHARE = 0.6;
/** Keeps a thumb shorter than its track. */
const TRACK_INSET = 4;

/** In px, from the top of the scrolling area. */
export interface ScrollThumb {
  height: number;
  top: number;
}

/** Returns null if there is nothing to scroll. */
export function scrollThumb({
  scrollTop,
  scrollHeight,
  clientHeight,
}: Pick<Element, 'scrollTop' | 'scrollHeight' | 'clientHeight'>): ScrollThumb | null {
  const scrollable = scrollHeight - clientHeight;
  if (scrollable <= 1) return null;
  const proportional = (clientHeight / scrollHeight) * clientHeight;
  const wanted = Math.max(MIN_HEIGHT, Math.min(proportional, MAX_HEIGHT, clientHeight * MAX_SHARE));
  const height = Math.round(Math.min(wanted, Math.max(0, clientHeight - TRACK_INSET)));
  return { height, top: Math.round((scrollTop / scrollable) * (clientHeight - height)) };
}
