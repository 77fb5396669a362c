import type { CompletionRequest, LLMProvider } from '../../foundation/records/llmProvider';
import type { StreamEvent } from '../../foundation/records/streamEvent';

/** The stream of one chat turn, with web search done by whoever can do it for this model. */
export function streamWithWebSearchRouting(
  _provider: LLMProvider,
  _request: CompletionRequest,
): AsyncIterable<StreamEvent> {
  throw new Error('streamWithWebSearchRouting is not built yet');
}
