import { type ReactNode, useLayoutEffect } from 'react';
import { useScrollingClass } from '../../../kit/lists/useScrollingClass';

/** The scroll position of each place, for when the user returns to it. */
const scrollTops = new Map<string, number>();

interface CommunityColumnProps {
  /** The key of the remembered scroll position. Without it the page opens at the top. */
  place?: string;
  /** Shown beside the column if there is enough space. */
  aside?: ReactNode;
  /** Fixed at the bottom, over the column. */
  dock?: ReactNode;
  children: ReactNode;
}

/** The centred column of every Community page. */
export function CommunityColumn({ place, aside, dock, children }: CommunityColumnProps) {
  const scroller = useScrollingClass();
  useLayoutEffect(() => {
    if (scroller.current && place) scroller.current.scrollTop = scrollTops.get(place) ?? 0;
  }, [scroller, place]);
  return (
    <div className="qv-community">
      <div
        ref={scroller}
        className="qv-community-scroller scrollbar-autohide"
        onScroll={({ currentTarget, target }) => {
          if (place && target === currentTarget) scrollTops.set(place, currentTarget.scrollTop);
        }}
      >
        <div className="qv-community-main">{children}</div>
        {dock}
      </div>
      {aside && <aside className="qv-community-aside">{aside}</aside>}
    </div>
  );
}
