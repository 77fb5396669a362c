import type { CompletionRequest, ContentPart, ProviderMessage } from '../../foundation/records/llmProvider';
import type { RequestBody } from './openAICompatibleProvider';

export type FilePart = Extract<ContentPart, { type: 'file' }>;

/**
 * Returns the fields that all requests of the Responses protocol have in common. `toFileInput` converts a file to the
 * format of the provider.
 */
export function buildResponsesRequest(
  model: string,
  request: CompletionRequest,
  toFileInput: (part: FilePart) => unknown,
): RequestBody {
  const body: RequestBody = {
    model,
    input: request.messages.map((message) => toInputMessage(message, toFileInput)),
    stream: true,
    store: false,
  };
  if (request.systemPrompt) body.instructions = request.systemPrompt;
  if (request.maxTokens !== undefined) body.max_output_tokens = request.maxTokens;
  return body;
}

/** Requests the URLs that a search has found, which are left out otherwise. */
export const INCLUDE_SEARCH_SOURCES = ['web_search_call.action.sources'];

function toInputMessage({ role, content }: ProviderMessage, toFileInput: (part: FilePart) => unknown): unknown {
  if (typeof content === 'string') return { role, content };
  if (role !== 'user') {
    const texts = content.flatMap((part) => (part.type === 'text' ? [part.text] : []));
    return { role, content: texts.join('\n') };
  }
  return {
    role,
    content: content.map((part) => {
      if (part.type === 'text') return { type: 'input_text', text: part.text };
      if (part.type === 'image') return { type: 'input_image', image_url: part.url, detail: 'auto' };
      return toFileInput(part);
    }),
  };
}
