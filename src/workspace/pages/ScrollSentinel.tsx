import { useWhenNear } from '../../kit/lists/useWhenNear';

/** The distance from the end of the list at which more rows are added. */
const LIST_SCROLL_AHEAD = '240px';

interface ScrollSentinelProps {
  onNear: () => void;
  /** A CSS length. */
  ahead?: string;
}

/** Calls `onNear` once when the user scrolls near the end of a list. Needs a new `key` to call it again. */
export function ScrollSentinel({ onNear, ahead = LIST_SCROLL_AHEAD }: ScrollSentinelProps) {
  const sentinel = useWhenNear(onNear, { ahead, scroller: '.scrollbar-autohide, .qv-overlay-scroll-area' });
  return <div ref={sentinel} className="qv-scroll-sentinel" />;
}
