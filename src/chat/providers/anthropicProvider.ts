import type { CompletionRequest } from '../../foundation/records/llmProvider';
import { OpenAICompatibleProvider, type ProviderAccess, type RequestBody } from './openAICompatibleProvider';
import { PROVIDER_DEFAULT_BASE_URLS } from './providerBaseUrls';

/** Models that think only if the request asks for it. Older ones need a budget, newer ones always think. */
const THINKING_ON_REQUEST = ['claude-opus-4-8', 'claude-sonnet-4-6'];

export class AnthropicProvider extends OpenAICompatibleProvider {
  constructor(access: ProviderAccess) {
    super({ ...access, id: 'anthropic', displayName: 'Anthropic', baseUrl: PROVIDER_DEFAULT_BASE_URLS.anthropic });
  }

  /** This API doesn't return the thoughts, but thinking still improves the answer. */
  protected override applyThinkingParams(body: RequestBody, request: CompletionRequest): void {
    const canThink = THINKING_ON_REQUEST.includes(this.resolveModelId(request.modelId));
    if (canThink && request.thinkingEnabled) body.thinking = { type: 'adaptive' };
  }
}
