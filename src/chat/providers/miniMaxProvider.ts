/*
 * Connects MiniMax through the OpenAI-compatible base class, with its own address and one extra
 * field that is set without regard to the request's thinking options.
 */
import { OpenAICompatibleProvider, type ProviderAccess, type RequestBody } from './openAICompatibleProvider';
import { PROVIDER_DEFAULT_BASE_URLS } from './providerBaseUrls';

export class MiniMaxProvider extends OpenAICompatibleProvider {
  constructor(access: ProviderAccess) {
    super({ ...access, id: 'minimax', displayName: 'MiniMax', baseUrl: PROVIDER_DEFAULT_BASE_URLS.minimax });
  }

  /** Without this, the thoughts are part of the answer. */
  protected override applyThinkingParams(body: RequestBody): void {
    body.reasoning_split = true;
  }
}
