import type { Message } from '../../../foundation/records/message';
import type { WebSource } from '../../../foundation/records/webSource';

interface CollectedWebSources {
  sources: WebSource[];
  queries: string[];
}

/**
 * Returns the queries and sources of all searches in a reply, without duplicates, in the order in which they arrived.
 */
export function collectWebSources(message: Pick<Message, 'contentBlocks'>): CollectedWebSources {
  const sources = new Map<string, WebSource>();
  const queries = new Set<string>();
  for (const block of message.contentBlocks ?? []) {
    if (block.type !== 'web_search') continue;
    for (const query of block.queries) queries.add(query);
    for (const source of block.sources) {
      if (!sources.has(source.url)) sources.set(source.url, source);
    }
  }
  return { sources: [...sources.values()], queries: [...queries] };
}
