import { useWhenNear } from '../../kit/lists/useWhenNear';

/** More comes when the last row is this near. */
const LIST_SCROLL_AHEAD = '240px';

interface ScrollSentinelProps {
  onNear: () => void;
  /** A CSS length. */
  ahead?: string;
}

/** Tells once that the end of a list has come near. Give it a new `key` for the next time. */
export function ScrollSentinel({ onNear, ahead = LIST_SCROLL_AHEAD }: ScrollSentinelProps) {
  const sentinel = useWhenNear(onNear, { ahead, scroller: '.scrollbar-autohide, .qv-overlay-scroll-area' });
  return <div ref={sentinel} className="qv-scroll-sentinel" />;
}
