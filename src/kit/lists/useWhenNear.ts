import { type RefObject, useEffect, useEffectEvent, useRef } from 'react';

interface NearOptions {
  /** How far out of sight still counts as near: a margin as in CSS. */
  ahead: string;
  /** Selects what scrolls around the element. Without one, the window counts. */
  scroller?: string;
}

/** Tells whenever the element that gets this ref comes near to what its scroller shows. */
export function useWhenNear(onNear: () => void, { ahead, scroller }: NearOptions): RefObject<HTMLDivElement | null> {
  const place = useRef<HTMLDivElement>(null);
  const tell = useEffectEvent(onNear);
  useEffect(() => {
    if (!place.current) return;
    // One call may bring several crossings, in the order in which they happened.
    const observer = new IntersectionObserver((entries) => entries.at(-1)?.isIntersecting && tell(), {
      root: scroller ? place.current.closest(scroller) : null,
      rootMargin: ahead,
    });
    observer.observe(place.current);
    return () => observer.disconnect();
  }, [ahead, scroller]);
  return place;
}
