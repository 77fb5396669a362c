import { type ReactNode, useLayoutEffect } from 'react';
import { useScrollingClass } from '../../../kit/lists/useScrollingClass';

/** How far each list was read, to return to the same line. */
const scrollTops = new Map<string, number>();

interface CommunityColumnProps {
  /** Names the place whose position is remembered; without it the page opens at its beginning. */
  place?: string;
  /** Beside the column, where there is room. */
  aside?: ReactNode;
  /** At the lower edge, over the column. */
  dock?: ReactNode;
  children: ReactNode;
}

/** The column that stands in the middle of every page of the Community. */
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
