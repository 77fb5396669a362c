import { CLOUD_PROVIDER_ID } from '../../foundation/cloudModels';
import type { CompletionRequest, LLMProvider, ProviderModelInfo } from '../../foundation/records/llmProvider';
import type { StreamEvent } from '../../foundation/records/streamEvent';

export class CloudChatProvider implements LLMProvider {
  readonly id = CLOUD_PROVIDER_ID;
  readonly displayName = 'Quorvanel Cloud';

  streamCompletion(_request: CompletionRequest): AsyncIterable<StreamEvent> {
    throw new Error('CloudChatProvider is not built yet');
  }

  async listModels(): Promise<ProviderModelInfo[]> {
    throw new Error('CloudChatProvider is not built yet');
  }

  async testConnection(): Promise<boolean> {
    throw new Error('CloudChatProvider is not built yet');
  }
}

/** Answers for every cloud model. It is not in the provider registry, which holds own-key providers only. */
export const cloudChatProvider = new CloudChatProvider();
