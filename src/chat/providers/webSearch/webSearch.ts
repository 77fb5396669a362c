import { errorMessage } from '../../../../common/errorMessage';
import type { StreamEvent } from '../../../foundation/records/streamEvent';
import type { WebSource } from '../../../foundation/records/webSource';
import { cutText } from '../../../foundation/text/cutText';
import { newBlockId } from '../newBlockId';
import { isAbort } from '../providerRequest';

export type WebSearch = (query: string) => Promise<WebSource[]>;

export const SEARCH_QUERY_MAX_LENGTH = 400;
const SNIPPET_MAX_LENGTH = 1200;

/** Searches, and shows it as one search block of the reply. Throws what the search throws, after closing the block. */
export async function* searchAsBlock(
  search: WebSearch,
  query: string,
  signal?: AbortSignal,
): AsyncGenerator<StreamEvent, WebSource[]> {
  const blockId = newBlockId();
  const startedAt = performance.now();
  const end = (failure?: string): StreamEvent => ({
    type: 'web_search_end',
    blockId,
    durationMs: Math.round(performance.now() - startedAt),
    ...(failure && { errorMessage: failure }),
  });
  yield { type: 'web_search_start', blockId, query };
  try {
    const sources = await search(cutText(query, SEARCH_QUERY_MAX_LENGTH));
    if (sources.length > 0) yield { type: 'web_search_sources', blockId, sources };
    yield end();
    return sources;
  } catch (error) {
    yield end(isAbort(error, signal) ? 'Search cancelled' : errorMessage(error));
    throw error;
  }
}

/** One result as models read it. */
export function describeSource(number: number, { title, url, snippet }: WebSource): string[] {
  const excerpt = snippet ? [cutText(snippet, SNIPPET_MAX_LENGTH)] : [];
  return [`[${number}] ${title} — ${url}`, ...excerpt, ''];
}
