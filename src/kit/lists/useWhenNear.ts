import { type RefObject, useEffect, useEffectEvent, useRef } from 'react';

interface NearOptions {
  /** How far outside the visible area still counts as near, as a CSS margin. */
  ahead: string;
  /** Selects the element that scrolls around the observed one. Default: the window. */
  scroller?: string;
}

/** Calls `onNear` whenever the element with the returned ref comes near the visible area. */
export function useWhenNear(onNear: () => void, { ahead, scroller }: NearOptions): RefObject<HTMLDivElement | null> {
  const place = useRef<HTMLDivElement>(null);
  const tell = useEffectEvent(onNear);
  useEffect(() => {
    if (!place.current) return;
    // One call may report several crossings, in the order in which they happened.
    const observer = new IntersectionObserver((entries) => entries.at(-1)?.isIntersecting && tell(), {
      root: scroller ? place.current.closest(scroller) : null,
      rootMargin: ahead,
    });
    observer.observe(place.current);
    return () => observer.disconnect();
  }, [ahead, scroller]);
  return place;
}
