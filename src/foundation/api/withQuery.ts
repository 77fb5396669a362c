/** The reply of a list that arrives in pages. */
export interface ServerPage<Row> {
  items: Row[];
  has_more: boolean;
  next_cursor: string | null;
}

export interface PageParams {
  limit?: number;
  cursor?: string | null;
}

/** Adds the pairs in their order. One without a value, or with an empty text, is left out. */
export function withQuery(path: string, pairs: Record<string, string | number | boolean | null | undefined>): string {
  const query = new URLSearchParams();
  for (const [name, value] of Object.entries(pairs)) {
    if (value !== undefined && value !== null && value !== '') query.set(name, String(value));
  }
  return query.size > 0 ? `${path}?${query}` : path;
}
