/** The response of a list that is split into pages. */
export interface ServerPage<Row> {
  items: Row[];
  has_more: boolean;
  next_cursor: string | null;
}

export interface PageParams {
  limit?: number;
  cursor?: string | null;
}

/**
 * Appends the pairs to the path as a query, in their order. Omits those that are null, undefined or an empty string.
 */
export function withQuery(path: string, pairs: Record<string, string | number | boolean | null | undefined>): string {
  const query = new URLSearchParams();
  for (const [name, value] of Object.entries(pairs)) {
    if (value !== undefined && value !== null && value !== '') query.set(name, String(value));
  }
  return query.size > 0 ? `${path}?${query}` : path;
}
