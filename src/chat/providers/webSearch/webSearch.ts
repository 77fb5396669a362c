/*
 * Runs a given search function and reports it as a block of stream events that share one id. The
 * block starts with the query, lists sources only if there are some, and ends with the duration,
 * while the sources themselves are the generator's return value. Each source can then be turned
 * into numbered lines for a prompt or a tool result.
 */
import { errorMessage } from '../../../../common/errorMessage';
import type { StreamEvent } from '../../../foundation/records/streamEvent';
import type { WebSource } from '../../../foundation/records/webSource';
import { cutText } from '../../../foundation/text/cutText';
import { newBlockId } from '../newBlockId';
import { isAbort } from '../providerRequest';

export type WebSearch = (query: string) => Promise<WebSource[]>;

export const SEARCH_QUERY_MAX_LENGTH = 400;
const SNIPPET_MAX_LENGTH = 1200;

/**
 * Searches the web, and yields the events of one search block. If the search fails, closes the block and rethrows the
 * error.
 */
export async function* searchAsBlock(
  search: WebSearch,
  query: string,
  signal?: AbortSignal,
): AsyncGenerator<StreamEvent, WebSource[]> {
  const blockId = newBlockId();
  const startedAt = performance.now();
  // Measures the duration when it is called, so it must be called only once the search has
  // settled.
  const end = (failure?: string): StreamEvent => ({
    type: 'web_search_end',
    blockId,
    durationMs: Math.round(performance.now() - startedAt),
    ...(failure && { errorMessage: failure }),
  });
  yield { type: 'web_search_start', blockId, query };
  try {
    // The start event carries the whole query, but the search receives at most 400 characters of
    // it.
    const sources = await search(cutText(query, SEARCH_QUERY_MAX_LENGTH));
    if (sources.length > 0) yield { type: 'web_search_sources', blockId, sources };
    yield end();
    return sources;
  } catch (error) {
    yield end(isAbort(error, signal) ? 'Search cancelled' : errorMessage(error));
    throw error;
  }
}

/** Returns one search result as text for the model. */
export function describeSource(number: number, { title, url, snippet }: WebSource): string[] {
  // Without a snippet only the heading line remains. The empty last line separates the sources
  // once the lines are joined.
  const excerpt = snippet ? [cutText(snippet, SNIPPET_MAX_LENGTH)] : [];
  return [`[${number}] ${title} — ${url}`, ...excerpt, ''];
}
