/*
 * Offers the model a search tool and answers its calls during one turn. The provider runs the
 * request loop and calls back for each tool call; the callback streams the search block to the
 * user and returns text for the model. All calls of a turn share one numbering of pages by URL.
 * Failed, empty and blank searches also become text, so the model can go on, and only an abort is
 * thrown.
 */
import { errorMessage } from '../../../../common/errorMessage';
import { parseJsonObject, textOf } from '../../../../common/jsonObject';
import type { CompletionRequest, LLMProvider, ToolCall, ToolDefinition } from '../../../foundation/records/llmProvider';
import type { StreamEvent } from '../../../foundation/records/streamEvent';
import { isAbort } from '../providerRequest';
import { describeSource, searchAsBlock, type WebSearch } from './webSearch';

/** The maximum number of requests in one turn. The last one doesn't allow a search. */
const WEB_SEARCH_MAX_ITERATIONS = 4;

const WEB_SEARCH_TOOL: ToolDefinition = {
  name: 'web_search',
  description:
    'Search the public web for up-to-date, factual, or niche information (current events, prices, releases, documentation, people, companies, anything time-sensitive or beyond your training data). Decide for yourself whether a search is warranted — skip it for things you already know with confidence. You may call this multiple times with refined queries to cover different facets of the question.',
  parameters: {
    type: 'object',
    properties: {
      query: {
        type: 'string',
        description:
          "A focused search query, phrased in the user's language. Prefer specific keywords over full sentences.",
      },
    },
    required: ['query'],
    additionalProperties: false,
  },
};

const WEB_SEARCH_TOOL_PROMPT =
  'You have a `web_search` tool. Decide yourself whether to use it: search when the question needs current, factual, or external information, and skip it when you can answer reliably from your own knowledge. When you use search results, cite them inline as [[N]](URL) — N is the source number shown in the tool output — placed immediately after the claim it supports. Never fabricate citations or URLs.';

/**
 * Makes the optional streamWithTools mandatory, so callers have to check that it exists first.
 */
export type ToolCallingProvider = LLMProvider & Required<Pick<LLMProvider, 'streamWithTools'>>;

/** Lets the model decide when to search, and for what. */
export function runWebSearchToolLoop(
  provider: ToolCallingProvider,
  request: CompletionRequest,
  search: WebSearch,
): AsyncIterable<StreamEvent> {
  /** Shared by all searches of the turn, so that a page keeps its number in the citations. */
  const numberByUrl = new Map<string, number>();
  // If the first search finds A and B, they get 1 and 2. If the next one finds B and C, B stays 2
  // and C gets 3.
  const numberOf = (url: string) => {
    const number = numberByUrl.get(url) ?? numberByUrl.size + 1;
    numberByUrl.set(url, number);
    return number;
  };

  // Yielded events are for the user's stream, while the returned string is the tool result for the
  // model.
  async function* answerToolCall(call: ToolCall, signal?: AbortSignal): AsyncGenerator<StreamEvent, string> {
    // The model writes the arguments as JSON text, so the query can't be relied on to be there.
    const query = textOf(parseJsonObject(call.arguments)?.query).trim();
    if (!query) return 'No search query was provided.';
    try {
      const sources = yield* searchAsBlock(search, query, signal);
      if (sources.length === 0) return `No results were found for "${query}".`;
      return [
        `Search results for "${query}". Cite any fact you use as [[N]](URL):`,
        '',
        ...sources.flatMap((source) => describeSource(numberOf(source.url), source)),
      ].join('\n');
    } catch (error) {
      // Must come before the failure text, or a stopped turn would go on with another model
      // request.
      if (isAbort(error, signal)) throw error;
      const reason = errorMessage(error);
      return `The web search for "${query}" failed (${reason}). Answer from your own knowledge and say the search was unavailable if it matters.`;
    }
  }

  // Filtering drops a missing or empty system prompt, so the tool prompt then doesn't start with
  // blank lines.
  const systemPrompt = [request.systemPrompt, WEB_SEARCH_TOOL_PROMPT].filter(Boolean).join('\n\n');
  return provider.streamWithTools({ ...request, systemPrompt }, [WEB_SEARCH_TOOL], answerToolCall, {
    maxIterations: WEB_SEARCH_MAX_ITERATIONS,
  });
}
