/*
 * Adapts the OpenAI-compatible provider to xAI. Model ids are first resolved through a fixed map,
 * and the resolved id decides whether the model has an entry in the effort table. Models with an
 * entry can search by themselves: if the request wants a search, it goes to the Responses API with
 * xAI's search tools, and otherwise it takes the inherited path, where the table supplies the
 * reasoning effort. Images go to a separate generator with the same base URL and key.
 */
import type {
  CompletionRequest,
  GeneratedImage,
  ImageGenerationRequest,
  ProviderModelInfo,
} from '../../foundation/records/llmProvider';
import type { ReasoningEffort } from '../../foundation/records/model';
import type { StreamEvent } from '../../foundation/records/streamEvent';
import { generateXaiImages } from './images/generateXaiImages';
import { OpenAICompatibleProvider, type ProviderAccess, type RequestBody } from './openAICompatibleProvider';
import { PROVIDER_DEFAULT_BASE_URLS } from './providerBaseUrls';
import { readResponsesApiStream } from './readResponsesApiStream';
import { buildResponsesRequest, INCLUDE_SEARCH_SOURCES } from './responsesRequest';

/**
 * Several ids lead to the same model, so grok-3 and grok-4 are both sent as grok-4.6. The effort
 * table is keyed by the ids on the right.
 */
const MODEL_IDS = {
  'grok-4.6': 'grok-4.6',
  'grok-4.3': 'grok-4.6',
  'grok-4.3-latest': 'grok-4.6',
  'grok-4.20': 'grok-4.6',
  'grok-4': 'grok-4.6',
  'grok-4-latest': 'grok-4.6',
  'grok-3': 'grok-4.6',
  'grok-4.5': 'grok-4.5',
  'grok-build-0.1': 'grok-build-0.1',
  'grok-imagine-image': 'grok-imagine-image',
};

/** The value to send for each effort, for the models that can reason and search. */
const EFFORTS_BY_MODEL = new Map<string, Record<ReasoningEffort, string>>([
  [
    'grok-4.6',
    { off: 'low', minimal: 'low', low: 'low', medium: 'medium', high: 'high', xhigh: 'xhigh', max: 'xhigh' },
  ],
  ['grok-4.5', { off: 'low', minimal: 'low', low: 'low', medium: 'medium', high: 'high', xhigh: 'high', max: 'high' }],
]);

/**
 * Added after the request's own system prompt, and only when xAI does the searching.
 */
const INTERACTIVE_SEARCH_INSTRUCTION =
  'Response mode: interactive. Prioritize a fast, useful answer over exhaustive research. Use web and X search only when it materially improves the answer. For broad recommendations or local questions, run at most two focused searches, use authoritative or high-signal sources, then answer directly with concise bullets and cite only claims that depend on search results. Do not keep browsing for completeness unless the user explicitly asked for deep research.';

export class XaiProvider extends OpenAICompatibleProvider {
  constructor(access: ProviderAccess) {
    // The fixed values come after the access settings and win over them. In the id map, too, an
    // entry of MODEL_IDS replaces one with the same key.
    super({
      ...access,
      id: 'xai',
      displayName: 'xAI',
      baseUrl: PROVIDER_DEFAULT_BASE_URLS.xai,
      modelIdMap: { ...access.modelIdMap, ...MODEL_IDS },
    });
  }

  /**
   * Looks up the resolved id, so grok-4.3 counts as grok-4.6 and can search, while grok-build-0.1
   * has no entry and can't.
   */
  supportsNativeWebSearch(modelId: string): boolean {
    return EFFORTS_BY_MODEL.has(this.resolveModelId(modelId));
  }

  /**
   * A model without an effort entry takes the inherited path even if the request asks for a
   * search.
   */
  override streamCompletion(request: CompletionRequest): AsyncGenerator<StreamEvent, void> {
    const searchesItself = request.webSearchEnabled && this.supportsNativeWebSearch(request.modelId);
    return searchesItself ? this.streamSearchGroundedCompletion(request) : super.streamCompletion(request);
  }

  generateImages(request: ImageGenerationRequest): Promise<GeneratedImage[]> {
    const model = this.resolveModelId(request.modelId);
    return generateXaiImages({ ...request, model, baseUrl: this.versionedBaseUrl(), apiKey: this.apiKey });
  }

  /**
   * A fixed list that needs no request. It names the current ids only, though the id map also
   * accepts older ones.
   */
  override async listModels(): Promise<ProviderModelInfo[]> {
    return [
      { id: 'grok-4.6', displayName: 'Grok 4.6', maxTokens: 500_000, supportsVision: true },
      { id: 'grok-4.5', displayName: 'Grok 4.5', maxTokens: 500_000, supportsVision: true },
      { id: 'grok-build-0.1', displayName: 'Grok Build 0.1', maxTokens: 256_000, supportsVision: true },
      { id: 'grok-imagine-image', displayName: 'Grok Imagine', maxTokens: 32_768, supportsVision: false },
    ];
  }

  /**
   * Leaves the body untouched for models without an effort entry, so no reasoning effort is added
   * here for them.
   */
  protected override applyThinkingParams(body: RequestBody, request: CompletionRequest): void {
    const model = this.resolveModelId(request.modelId);
    const efforts = EFFORTS_BY_MODEL.get(model);
    if (!efforts) return;
    // Used only if the request names no effort. With thinking enabled, grok-4.6 then gets "high"
    // and grok-4.5 still gets "low".
    const defaultEffort = request.thinkingEnabled && model !== 'grok-4.5' ? 'high' : 'low';
    // The table limits the effort to what it lists for the model: "max" becomes "xhigh" for
    // grok-4.6 and "high" for grok-4.5, and "off" becomes "low" for both.
    body.reasoning_effort = efforts[request.reasoningEffort ?? defaultEffort];
  }

  /** Uses the Responses API, where xAI searches the web itself. */
  private async *streamSearchGroundedCompletion(request: CompletionRequest): AsyncGenerator<StreamEvent, void> {
    const instructions = [request.systemPrompt, INTERACTIVE_SEARCH_INSTRUCTION].filter(Boolean).join('\n\n');
    const common = buildResponsesRequest(this.resolveModelId(request.modelId), request, () => {
      throw new Error('xAI native file input is not implemented');
    });
    // The fields after the common part override it, so the effort here is "low" whatever the
    // request asks for. A temperature of 0 is still sent, because only undefined is left out.
    const body = {
      ...common,
      instructions,
      tools: [{ type: 'web_search', enable_image_search: true }, { type: 'x_search' }],
      ...(request.temperature !== undefined && { temperature: request.temperature }),
      reasoning: { effort: 'low' },
    };
    // The same body is passed twice, once with the include field and once without it, so the two
    // variants can't differ in anything else.
    yield* readResponsesApiStream({
      url: `${this.versionedBaseUrl()}/responses`,
      apiKey: this.apiKey,
      providerLabel: 'xAI',
      signal: request.signal,
      body: { ...body, include: INCLUDE_SEARCH_SOURCES },
      // The response then contains only the pages that the answer cites.
      bodyWithout: { field: /include|action\.sources/, body },
    });
  }
}
