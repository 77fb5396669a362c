/*
 * Routes Kimi requests through the OpenAI-compatible base class with a single model on offer. The
 * older ids listed here are mapped to it, so requests for them reach the current model and get its
 * fixed sampling values.
 */
import type { CompletionRequest, ProviderModelInfo } from '../../foundation/records/llmProvider';
import { OpenAICompatibleProvider, type ProviderAccess, type RequestBody } from './openAICompatibleProvider';
import { PROVIDER_DEFAULT_BASE_URLS } from './providerBaseUrls';

const CURRENT_MODEL = 'kimi-k3';

export class KimiProvider extends OpenAICompatibleProvider {
  constructor(access: ProviderAccess) {
    // `access.modelIdMap` is spread first, so it can't redirect the ids that follow.
    super({
      ...access,
      id: 'kimi',
      displayName: 'Kimi',
      baseUrl: PROVIDER_DEFAULT_BASE_URLS.kimi,
      modelIdMap: {
        ...access.modelIdMap,
        [CURRENT_MODEL]: CURRENT_MODEL,
        'kimi-k2.6': CURRENT_MODEL,
        'kimi-k2.5': CURRENT_MODEL,
        'kimi-k2-thinking': CURRENT_MODEL,
      },
    });
  }

  override async listModels(): Promise<ProviderModelInfo[]> {
    return [{ id: CURRENT_MODEL, displayName: 'Kimi K3', maxTokens: 1_000_000, supportsVision: true }];
  }

  /** The model rejects any other sampling values. */
  protected override finalizeRequestBody(body: RequestBody, request: CompletionRequest): void {
    // The resolved id is compared, so `kimi-k2.5` counts as the current model too; ids that
    // resolve to another model keep their own values.
    if (this.resolveModelId(request.modelId) !== CURRENT_MODEL) return;
    Object.assign(body, { temperature: 1, top_p: 0.95, n: 1, frequency_penalty: 0, presence_penalty: 0 });
  }
}
