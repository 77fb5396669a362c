import { type ReactNode, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { ErrorBoundary } from '../kit/ErrorBoundary';
import { onMessageWanted } from '../places/jumpToMessage';
import { MessageRenderErrorFallback } from '../workspace/conversation/MessageRenderErrorFallback';

/** Rows are mounted and unmounted in blocks of this size. */
const BLOCK_ROWS = 30;
/** Rows this far outside the viewport are still rendered, enough for a few pages of fast scrolling. */
const NEAR_PX = 2_000;
/**
 * How long a row that was jumped to stays rendered, because rendering the rows before it can push it out of range
 * again.
 */
const ARRIVAL_MS = 500;

interface NearRowsProps<Row> {
  rows: readonly Row[];
  keyOf: (row: Row) => string;
  /** The id by which `jumpToMessage` finds a row. */
  messageIdOf: (row: Row) => string | undefined;
  /** CSS selector of the scrolling ancestor. */
  scroller: string;
  /** Assumed height in px of a row that wasn't rendered yet. */
  guessedHeight: number;
  children: (row: Row) => ReactNode;
}

/**
 * Virtualized list for rows of unknown height: blocks far from the viewport are replaced by an empty space of the
 * height that they had when they were last rendered.
 */
export function NearRows<Row>({ rows, ...block }: NearRowsProps<Row>) {
  const { keyOf } = block;
  // The keys of the rows that were the first one, latest last. Earlier rows get new blocks, which end before these
  // rows. If an existing block grew at its top, scroll anchoring could keep its top in place instead of the rows in it.
  const [firstKeys, setFirstKeys] = useState<readonly string[]>([]);
  const firstKey = rows[0] && keyOf(rows[0]);
  if (firstKey !== undefined && firstKey !== firstKeys.at(-1)) {
    const others = new Set(rows.slice(1).map(keyOf));
    setFirstKeys([...firstKeys.filter((key) => others.has(key)), firstKey]);
  }
  const sections = new Map(firstKeys.map((key, index) => [key, index]));
  const blocks: { key: string; rows: Row[] }[] = [];
  let section = 0;
  let number = 0;
  for (const row of rows) {
    const found = sections.get(keyOf(row));
    if (found !== undefined) [section, number] = [found, 0];
    const last = blocks.at(-1);
    if (last && found === undefined && last.rows.length < BLOCK_ROWS) last.rows.push(row);
    else blocks.push({ key: `${section} ${number++}`, rows: [row] });
  }
  return blocks.map(({ key, rows }, index) => (
    <Block key={key} {...block} rows={rows} isLast={index === blocks.length - 1} />
  ));
}

interface BlockProps<Row> extends NearRowsProps<Row> {
  /** The last block is always rendered, so that the keyboard can reach it. */
  isLast: boolean;
}

function Block<Row>(props: BlockProps<Row>) {
  const { rows, keyOf, messageIdOf, scroller, guessedHeight, isLast, children } = props;
  const place = useRef<HTMLDivElement>(null);
  const [isNear, setIsNear] = useState(false);
  /** The height of the block when it was last rendered, and how many rows it had then. */
  const [measured, setMeasured] = useState({ height: 0, count: 0 });

  const wantedAt = useRef(Number.NEGATIVE_INFINITY);

  const update = useEffectEvent((isNowNear: boolean) => {
    const block = place.current;
    // A block stays rendered while it contains the focus, or while any text is selected.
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
    // Checked here first, because the observer reports only after the first frame.
    const view = root.getBoundingClientRect();
    const { top, bottom } = block.getBoundingClientRect();
    update(bottom > view.top - NEAR_PX && top < view.bottom + NEAR_PX);
    // One call can report several crossings, the latest one last.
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
    // `flow-root`: otherwise the height would lack the margins of the first and the last row.
    <div ref={place} style={{ display: 'flow-root', height: isDrawn ? undefined : height }}>
      {isDrawn &&
        rows.map((row) => (
          // A row that can't be rendered must not take down the window.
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
