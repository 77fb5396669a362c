import { type ReactNode, type RefObject, useLayoutEffect, useRef, useState } from 'react';

/** Rows kept above and below the visible ones, so that fast scrolling shows no gap. */
const SPARE_ROWS = 12;

interface WindowedRowsProps<Item> {
  items: readonly Item[];
  /** In px, with the gap below it. All rows have it. */
  rowHeight: number;
  /** Draws one row, with its key. */
  children: (item: Item) => ReactNode;
}

/** A list inside an `OverlayScrollArea` that draws only the rows near the visible ones, however many there are. */
export function WindowedRows<Item>({ items, rowHeight, children }: WindowedRowsProps<Item>) {
  const list = useRef<HTMLDivElement>(null);
  const { first, end } = useRowsInView(list, items.length, rowHeight);
  return (
    <div ref={list} style={{ height: items.length * rowHeight, paddingTop: first * rowHeight }}>
      {items.slice(first, end).map(children)}
    </div>
  );
}

function useRowsInView(list: RefObject<HTMLElement | null>, count: number, rowHeight: number) {
  const [rows, setRows] = useState({ first: 0, end: 0 });

  useLayoutEffect(() => {
    const element = list.current;
    const scroller = element?.closest('.qv-overlay-scroll-area');
    if (!element || !scroller) return;
    const update = () => {
      const hidden = scroller.getBoundingClientRect().top - element.getBoundingClientRect().top;
      // In steps, so that not every scrolled row draws the list again.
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
  }, [list, count, rowHeight]);

  return rows;
}
