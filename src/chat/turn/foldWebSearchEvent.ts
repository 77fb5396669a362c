/*
 * Keeps one block per web search and updates it as events arrive. The start event adds the block,
 * and later ones find it by its id and replace only the fields that `progress` returns. The block
 * holds the same search in two forms: `steps` in order of arrival, and `queries` and `sources` as
 * overall lists.
 */
import type { ContentBlock, WebSearchContentBlock, WebSearchStep } from '../../foundation/records/contentBlock';
import type { Message } from '../../foundation/records/message';
import type { StreamEvent } from '../../foundation/records/streamEvent';
import { mergeSearchSourcesIntoSteps } from '../providers/webSearch/mergeSearchSourcesIntoSteps';
import { blocksForAppend, changeLastBlock } from './contentBlockChanges';
import type { StepTimes } from './stepTimes';

type WebSearchEvent = Extract<StreamEvent, { type: `web_search_${string}` }>;

/**
 * Goes by the prefix, like the type above. A new `web_search_` event would thus be sent here too,
 * and `progress` wouldn't compile until it handles it.
 */
export function isWebSearchEvent(event: StreamEvent): event is WebSearchEvent {
  return event.type.startsWith('web_search_');
}

/** Returns the reply's blocks after a search event. */
export function foldWebSearchEvent(reply: Message, event: WebSearchEvent, steps: StepTimes): ContentBlock[] | null {
  if (event.type === 'web_search_start') {
    steps.begin(event.blockId);
    return [...blocksForAppend(reply), newSearch(event.blockId, event.query)];
  }
  // Matches by id, not by what is still searching. If no block has the id, the list is returned
  // unchanged.
  const isItsSearch = (block: ContentBlock): block is WebSearchContentBlock =>
    block.type === 'web_search' && block.blockId === event.blockId;
  return changeLastBlock(reply.contentBlocks, isItsSearch, (search) => ({
    ...search,
    ...progress(search, event, steps),
  }));
}

/**
 * A search may start without a query. It then has no step until a later event brings one.
 */
function newSearch(blockId: string, query: string | undefined): WebSearchContentBlock {
  return {
    type: 'web_search',
    version: 2,
    blockId,
    steps: query ? [searchStep(query)] : [],
    queries: query ? [query] : [],
    sources: [],
    status: 'searching',
    durationMs: 0,
    errorMessage: null,
  };
}

function searchStep(query: string): WebSearchStep {
  return { kind: 'search', status: 'running', query, sources: [] };
}

function progress(
  search: WebSearchContentBlock,
  event: Exclude<WebSearchEvent, { type: 'web_search_start' }>,
  steps: StepTimes,
): Partial<WebSearchContentBlock> {
  switch (event.type) {
    case 'web_search_query':
      // A repeated query gets another step, but isn't listed a second time in `queries`.
      return { queries: withQuery(search.queries, event.query), steps: [...search.steps, searchStep(event.query)] };
    case 'web_search_sources': {
      // Compares with the sources from earlier events: with `a` and `b` known, `b` and `c` add
      // only `c`. The steps get the event's full list instead.
      const knownUrls = new Set(search.sources.map((source) => source.url));
      return {
        sources: [...search.sources, ...event.sources.filter((source) => !knownUrls.has(source.url))],
        queries: withQuery(search.queries, event.query),
        steps: mergeSearchSourcesIntoSteps(search.steps, event.sources, event.query),
      };
    }
    case 'web_search_browse':
      return {
        steps: [...search.steps, { kind: 'browse', status: 'running', url: event.url, title: event.title }],
      };
    case 'web_search_end':
      // The outcome is kept on the block. Its steps become done even after an error, so none of
      // them still looks as if it were running.
      return {
        status: event.errorMessage ? 'error' : 'complete',
        errorMessage: event.errorMessage ?? null,
        durationMs: steps.end(event.blockId, event.durationMs),
        steps: search.steps.map((step) => ({ ...step, status: 'done' })),
      };
    default:
      return event satisfies never;
  }
}

/**
 * Returns the same array when there is nothing to add, which includes a missing or empty query.
 */
function withQuery(queries: string[], query: string | undefined): string[] {
  return !query || queries.includes(query) ? queries : [...queries, query];
}
