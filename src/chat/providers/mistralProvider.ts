import { OpenAICompatibleProvider, type ProviderAccess, type RequestBody } from './openAICompatibleProvider';
import { PROVIDER_DEFAULT_BASE_URLS } from './providerBaseUrls';

export class MistralProvider extends OpenAICompatibleProvider {
  constructor(access: ProviderAccess) {
    super({ ...access, id: 'mistral', displayName: 'Mistral', baseUrl: PROVIDER_DEFAULT_BASE_URLS.mistral });
  }

  /** Mistral rejects unknown fields, and reports the token usage without this one. */
  protected override finalizeRequestBody(body: RequestBody): void {
    delete body.stream_options;
  }
}
