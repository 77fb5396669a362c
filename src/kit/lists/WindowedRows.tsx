import { type ReactNode, type RefObject, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';

/** Rows kept above and below the visible ones, so that fast scrolling shows no gap. */
const SPARE_ROWS = 12;

interface WindowedRowsProps<Item> {
  items: readonly Item[];
  /** In px, including the gap below the row. The same for all rows. */
  rowHeight: number;
  /** Renders one row, with its key. `position` counts from the first rendered row, not from the first item. */
  children: (item: Item, position: number) => ReactNode;
  /** The index of the row that has to be in view at first. Default: the top of the list. */
  startsAt?: number;
  /** Selects the element that the list scrolls in. Default: an `OverlayScrollArea`. */
  scroller?: string;
}

/** Virtualized list: renders only the rows near the visible ones. */
export function WindowedRows<Item>({
  items,
  rowHeight,
  children,
  startsAt = -1,
  scroller = '.qv-overlay-scroll-area',
}: WindowedRowsProps<Item>) {
  const list = useRef<HTMLDivElement>(null);
  const start = useEffectEvent((area: Element) => {
    if (!list.current || startsAt < 0) return;
    const top = list.current.getBoundingClientRect().top - area.getBoundingClientRect().top + startsAt * rowHeight;
    const room = area.clientHeight - rowHeight;
    if (top > room) area.scrollTop += top - room / 2;
  });
  useLayoutEffect(() => {
    const area = list.current?.closest(scroller);
    if (area) start(area);
  }, [scroller]);
  const { first, end } = useRowsInView(list, items.length, rowHeight, scroller);
  return (
    <div ref={list} style={{ height: items.length * rowHeight, paddingTop: first * rowHeight }}>
      {items.slice(first, end).map(children)}
    </div>
  );
}

function useRowsInView(list: RefObject<HTMLElement | null>, count: number, rowHeight: number, area: string) {
  const [rows, setRows] = useState({ first: 0, end: 0 });

  useLayoutEffect(() => {
    const element = list.current;
    const scroller = element?.closest(area);
    if (!element || !scroller) return;
    const update = () => {
      const hidden = scroller.getBoundingClientRect().top - element.getBoundingClientRect().top;
      // In steps, so that the list isn't rendered again for every row scrolled.
      const firstVisible = Math.floor(hidden / rowHeight / SPARE_ROWS) * SPARE_ROWS;
      const first = Math.min(count, Math.max(0, firstVisible - SPARE_ROWS));
      const visible = Math.ceil(scroller.clientHeight / rowHeight);
      const end = Math.min(count, Math.max(0, firstVisible + visible + 2 * SPARE_ROWS));
      setRows((current) => (current.first === first && current.end === end ? current : { first, end }));
    };
    update();
    scroller.addEventListener('scroll', update, { passive: true });
    const size = new ResizeObserver(update);
    size.observe(scroller);
    return () => {
      scroller.removeEventListener('scroll', update);
      size.disconnect();
    };
  }, [list, count, rowHeight, area]);

  return rows;
}
