import { OpenAICompatibleProvider, type ProviderAccess, type RequestBody } from './openAICompatibleProvider';
import { PROVIDER_DEFAULT_BASE_URLS } from './providerBaseUrls';

export class MiniMaxProvider extends OpenAICompatibleProvider {
  constructor(access: ProviderAccess) {
    super({ ...access, id: 'minimax', displayName: 'MiniMax', baseUrl: PROVIDER_DEFAULT_BASE_URLS.minimax });
  }

  /** Otherwise the thoughts are a part of the answer. */
  protected override applyThinkingParams(body: RequestBody): void {
    body.reasoning_split = true;
  }
}
