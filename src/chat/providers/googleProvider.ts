/*
 * Connects Google's models through the OpenAI-compatible base class, changing the address, the
 * effort values and the sampling fields of a chat request where Google differs. Image requests
 * leave that path and go to generateGeminiImages with the same key. Both paths resolve the model
 * id first, so the rules here match the provider's own id.
 */
import type { CompletionRequest, GeneratedImage, ImageGenerationRequest } from '../../foundation/records/llmProvider';
import type { ReasoningEffort } from '../../foundation/records/model';
import { generateGeminiImages } from './images/generateGeminiImages';
import { OpenAICompatibleProvider, type ProviderAccess, type RequestBody } from './openAICompatibleProvider';
import { PROVIDER_DEFAULT_BASE_URLS } from './providerBaseUrls';
import { withoutChatPath } from './providerRequest';

/** The model for testing a key, unless others are given. */
const TEST_MODEL = 'gemini-3.7-flash';

export class GoogleProvider extends OpenAICompatibleProvider {
  constructor(access: ProviderAccess) {
    // The spread comes first, so these values win over equal fields in `access`, and the test
    // model stays mapped to itself.
    super({
      ...access,
      id: 'google',
      displayName: 'Google',
      baseUrl: PROVIDER_DEFAULT_BASE_URLS.google,
      modelIdMap: { ...access.modelIdMap, [TEST_MODEL]: TEST_MODEL },
    });
  }

  generateImages(request: ImageGenerationRequest): Promise<GeneratedImage[]> {
    return generateGeminiImages({
      ...request,
      model: this.resolveModelId(request.modelId),
      apiKey: this.apiKey,
    });
  }

  /** Google's paths follow the base URL directly, although that doesn't end in a version. */
  protected override versionedBaseUrl(): string {
    return withoutChatPath(this.effectiveBaseUrl);
  }

  protected override applyThinkingParams(body: RequestBody, request: CompletionRequest): void {
    // Lower case matters, because acceptedEffort compares case-sensitively.
    const model = this.resolveModelId(request.modelId).toLowerCase();
    if (request.reasoningEffort) body.reasoning_effort = acceptedEffort(model, request.reasoningEffort);
    else if (request.thinkingEnabled) body.reasoning_effort = 'high';
  }

  protected override finalizeRequestBody(body: RequestBody, request: CompletionRequest): void {
    if (/^gemini-3\.7-flash/i.test(this.resolveModelId(request.modelId))) delete body.temperature;
  }
}

function acceptedEffort(model: string, effort: ReasoningEffort): string {
  const lowest = /3\.1-pro|3\.7-flash/.test(model) ? 'low' : 'minimal';
  // With 'off', `gemini-3.7-flash` gets 'low', `gemini-3-flash` gets 'minimal' and
  // `gemini-2.5-flash` gets 'none'.
  switch (effort) {
    case 'off':
      return model.startsWith('gemini-3') ? lowest : 'none';
    case 'minimal':
      return lowest;
    case 'xhigh':
    case 'max':
      return 'high';
    default:
      return effort;
  }
}
