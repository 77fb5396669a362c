import type { ApiEnvelope } from './apiClient';
import type { ServerPage } from './withQuery';

export const HYDRATE_PAGE_SIZE = 100;

/**
 * Yields a list from the cloud page by page. Throws if a request fails or a cursor repeats; `label` names the list in
 * the error.
 */
export async function* listAllPages<Row>(
  label: string,
  requestPage: (page: { limit: number; cursor: string | null }) => Promise<ApiEnvelope<ServerPage<Row>>>,
): AsyncGenerator<Row[]> {
  const usedCursors = new Set<string | null>([null]);
  for (let cursor: string | null = null; ; ) {
    const reply: ApiEnvelope<ServerPage<Row>> = await requestPage({ limit: HYDRATE_PAGE_SIZE, cursor });
    if (!reply.success) throw new Error(`[rest-hydrate] ${label} failed:`, { cause: reply.error });
    yield reply.data.items;
    if (!reply.data.has_more) return;
    cursor = reply.data.next_cursor;
    if (!cursor || usedCursors.has(cursor)) throw new Error(`[rest-hydrate] ${label} pagination did not advance.`);
    usedCursors.add(cursor);
  }
}

/** Loads a list completely, for callers that can't use a part of it. Resolves to null if a request fails. */
export async function loadWholeList<Row>(...pages: Parameters<typeof listAllPages<Row>>): Promise<Row[] | null> {
  const all: Row[] = [];
  try {
    for await (const page of listAllPages(...pages)) all.push(...page);
    return all;
  } catch {
    return null;
  }
}
