import type { Message } from '../../../foundation/records/message';
import type { WebSource } from '../../../foundation/records/webSource';

interface CollectedWebSources {
  sources: WebSource[];
  queries: string[];
}

/** What all searches of a reply asked and found, each once, in the order it came. */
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
