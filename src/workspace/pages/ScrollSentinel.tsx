import { useEffect, useEffectEvent, useRef } from 'react';

/** More comes when the last row is this near. */
const LIST_SCROLL_AHEAD = '240px';

interface ScrollSentinelProps {
  onNear: () => void;
  /** A CSS length. */
  ahead?: string;
}

/** Tells once that the end of a list has come near. Give it a new `key` for the next time. */
export function ScrollSentinel({ onNear, ahead = LIST_SCROLL_AHEAD }: ScrollSentinelProps) {
  const sentinel = useRef<HTMLDivElement>(null);
  const tell = useEffectEvent(onNear);
  useEffect(() => {
    if (!sentinel.current) return;
    // One call may bring several crossings, in the order in which they happened.
    const observer = new IntersectionObserver((entries) => entries.at(-1)?.isIntersecting && tell(), {
      root: sentinel.current.closest('.scrollbar-autohide, .qv-overlay-scroll-area'),
      rootMargin: ahead,
    });
    observer.observe(sentinel.current);
    return () => observer.disconnect();
  }, [ahead]);
  return <div ref={sentinel} className="qv-scroll-sentinel" />;
}
