const DEFAULT_PAGE_SIZE = 50;

/**
 * Offset pagination: the cursor is the position of the next row. `cut` may make a page shorter than the client allows.
 */
export function page<Row>(rows: Row[], url: URL, cut = (items: Row[]) => items) {
  const start = Number(url.searchParams.get('cursor') ?? 0) || 0;
  const items = cut(rows.slice(start, start + limitOf(url.searchParams)));
  const end = start + items.length;
  const hasMore = end < rows.length;
  return { items, has_more: hasMore, next_cursor: hasMore ? String(end) : null };
}

/**
 * Keyset pagination: newest first, by a key that grows with time. The cursor is the key of the last row, so that no row
 * is skipped if another one is deleted between two pages.
 */
export function pageBelow<Row>(rows: Row[], url: URL, keyOf: (row: Row) => string) {
  const cursor = url.searchParams.get('cursor');
  const rest = rows
    .map((row) => ({ row, key: keyOf(row) }))
    .filter(({ key }) => !cursor || key < cursor)
    .sort((a, b) => (a.key < b.key ? 1 : -1));
  const shown = rest.slice(0, limitOf(url.searchParams));
  const hasMore = shown.length < rest.length;
  return { items: shown.map(({ row }) => row), has_more: hasMore, next_cursor: hasMore ? shown.at(-1)?.key : null };
}

export function limitOf(searchParams: URLSearchParams): number {
  return Number(searchParams.get('limit')) || DEFAULT_PAGE_SIZE;
}
