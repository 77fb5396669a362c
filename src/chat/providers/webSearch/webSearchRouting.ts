import type { CompletionRequest, LLMProvider } from '../../../foundation/records/llmProvider';
import type { StreamEvent } from '../../../foundation/records/streamEvent';
import { currentSearchProvider, useSearchSettingsStore } from '../../../foundation/webSearch/searchStore';
import { runPreSearchStream } from './preSearchStream';
import type { WebSearch } from './webSearch';
import { runWebSearchToolLoop, type ToolCallingProvider } from './webSearchToolLoop';

/** The model can also answer without results, but it can't start before the search has ended. */
const SEARCH_TIMEOUT_MS = 30_000;

/**
 * Streams one chat turn. Depending on the model, its provider searches the web, or the model gets a search tool, or the
 * app searches once before the request.
 */
export function streamWithWebSearchRouting(
  provider: LLMProvider,
  request: CompletionRequest,
): AsyncIterable<StreamEvent> {
  const searchesItself = request.cloud || provider.supportsNativeWebSearch?.(request.modelId);
  if (searchesItself || !request.webSearchEnabled) return provider.streamCompletion(request);

  const client = currentSearchProvider();
  if (!client) return provider.streamCompletion({ ...request, webSearchEnabled: false });

  const { maxResults, searchDepth } = useSearchSettingsStore.getState();
  const search = async (query: string) => {
    const signals = [AbortSignal.timeout(SEARCH_TIMEOUT_MS), ...(request.signal ? [request.signal] : [])];
    const { sources } = await client.search(query, { maxResults, searchDepth, signal: AbortSignal.any(signals) });
    return sources;
  };
  return canCallTools(provider) && !hasFiles(request)
    ? searchWithTools(provider, request, search)
    : runPreSearchStream(provider, request, search);
}

/** Some models, mostly on the user's own servers, reject tools. They get the results of a single search instead. */
async function* searchWithTools(
  provider: ToolCallingProvider,
  request: CompletionRequest,
  search: WebSearch,
): AsyncGenerator<StreamEvent, void> {
  let hasBegun = false;
  for await (const event of runWebSearchToolLoop(provider, request, search)) {
    const isRefusal = event.type === 'error' && /\btools?\b|function.?call/i.test(event.message);
    if (isRefusal && !hasBegun) return yield* runPreSearchStream(provider, request, search);
    hasBegun = true;
    yield event;
  }
}

function canCallTools(provider: LLMProvider): provider is ToolCallingProvider {
  return provider.streamWithTools !== undefined;
}

function hasFiles({ messages }: CompletionRequest): boolean {
  return messages.some(({ content }) => typeof content !== 'string' && content.some((part) => part.type === 'file'));
}
