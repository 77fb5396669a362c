import { type ReactNode, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { ErrorBoundary } from '../kit/ErrorBoundary';
import { onMessageWanted } from '../places/jumpToMessage';
import { MessageRenderErrorFallback } from '../workspace/conversation/MessageRenderErrorFallback';

/** Rows come and go by blocks. */
const BLOCK_ROWS = 30;
/** So far out of sight rows are still drawn: some pages of fast scrolling. */
const NEAR_PX = 2_000;
/** A row that somebody wants to see can be pushed out of reach again while the rows before it are drawn. */
const ARRIVAL_MS = 500;

interface NearRowsProps<Row> {
  rows: readonly Row[];
  keyOf: (row: Row) => string;
  /** By which id somebody may want to see a row. */
  messageIdOf: (row: Row) => string | undefined;
  /** Selects what scrolls around the rows. */
  scroller: string;
  /** Of a row that was never drawn, in px. */
  guessedHeight: number;
  /** Draws one row. */
  children: (row: Row) => ReactNode;
}

/**
 * Windowed by blocks, for rows whose heights nobody knows before: what is far from the reader gives way to an empty space
 * of the height that it had.
 */
export function NearRows<Row>({ rows, ...block }: NearRowsProps<Row>) {
  const { keyOf } = block;
  // Blocks are counted from one row, so that those that are there stay the same when earlier rows are put before them.
  const [originKey, setOriginKey] = useState<string>();
  const found = rows.findIndex((row) => keyOf(row) === originKey);
  if (found < 0 && rows[0] && keyOf(rows[0]) !== originKey) setOriginKey(keyOf(rows[0]));
  const origin = Math.max(0, found);
  const starts = [...(origin % BLOCK_ROWS ? [0] : [])];
  for (let start = origin % BLOCK_ROWS; start < rows.length; start += BLOCK_ROWS) starts.push(start);
  return starts.map((start, index) => (
    <Block
      key={Math.floor((start - origin) / BLOCK_ROWS)}
      {...block}
      rows={rows.slice(start, starts[index + 1])}
      isLast={index === starts.length - 1}
    />
  ));
}

interface BlockProps<Row> extends NearRowsProps<Row> {
  /** The end is always there for the keyboard. */
  isLast: boolean;
}

function Block<Row>(props: BlockProps<Row>) {
  const { rows, keyOf, messageIdOf, scroller, guessedHeight, isLast, children } = props;
  const place = useRef<HTMLDivElement>(null);
  const [isNear, setIsNear] = useState(false);
  /** What it was when it was drawn last, and of how many rows. */
  const [measured, setMeasured] = useState({ height: 0, count: 0 });

  const wantedAt = useRef(Number.NEGATIVE_INFINITY);

  const update = useEffectEvent((isNowNear: boolean) => {
    const block = place.current;
    // What is being used stays, however far it is scrolled away.
    const isInUse = block?.contains(document.activeElement) || document.getSelection()?.isCollapsed === false;
    const isArriving = performance.now() - wantedAt.current < ARRIVAL_MS;
    if (!block || isNowNear === isNear || (!isNowNear && (isInUse || isArriving))) return;
    if (isNear) setMeasured({ height: block.offsetHeight, count: rows.length });
    setIsNear(isNowNear);
  });
  useLayoutEffect(() => {
    const block = place.current;
    const root = block?.closest(scroller);
    if (!block || !root) return;
    // The observer would only tell after the first frame.
    const view = root.getBoundingClientRect();
    const { top, bottom } = block.getBoundingClientRect();
    update(bottom > view.top - NEAR_PX && top < view.bottom + NEAR_PX);
    // One call may bring several crossings, in the order in which they happened.
    const observer = new IntersectionObserver((entries) => update(entries.at(-1)?.isIntersecting === true), {
      root,
      rootMargin: `${NEAR_PX}px 0px`,
    });
    observer.observe(block);
    return () => observer.disconnect();
  }, [scroller]);

  const drawFor = useEffectEvent((messageId: string) => {
    if (!rows.some((row) => messageIdOf(row) === messageId)) return;
    wantedAt.current = performance.now();
    if (!isNear) flushSync(() => setIsNear(true));
  });
  useEffect(() => onMessageWanted((messageId) => drawFor(messageId)), []);

  const isDrawn = isNear || isLast;
  const height = measured.height + (rows.length - measured.count) * guessedHeight;
  return (
    // Margins that reach out of it would be missing in its height.
    <div ref={place} style={{ display: 'flow-root', height: isDrawn ? undefined : height }}>
      {isDrawn &&
        rows.map((row) => (
          // What one stranger wrote must not close the window.
          <ErrorBoundary
            key={keyOf(row)}
            context={`row:${keyOf(row)}`}
            fallback={(error, retry) => <MessageRenderErrorFallback error={error} onRetry={retry} />}
          >
            {children(row)}
          </ErrorBoundary>
        ))}
    </div>
  );
}
