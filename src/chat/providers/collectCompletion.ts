import type { CompletionRequest, LLMProvider } from '../../foundation/records/llmProvider';

/**
 * Resolves to the whole text of a reply, for short ones in the background. Rejects if the stream ends with an error.
 */
export async function collectCompletion(provider: LLMProvider, request: CompletionRequest): Promise<string> {
  let text = '';
  for await (const event of provider.streamCompletion(request)) {
    if (event.type === 'text_delta') text += event.text;
    if (event.type === 'error') throw new Error(`${event.message} (${event.code})`);
  }
  return text;
}
