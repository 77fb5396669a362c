/*
 * Adapts the OpenAI-compatible provider to DeepSeek. The constructor adds DeepSeek's address and
 * model names, and the base class does the streaming. Two overrides change what is sent: one
 * rewrites the request for the old reasoning model, the other adds the thinking fields to the
 * body.
 */
import { fieldsOf, listOf } from '../../../common/jsonObject';
import type { CompletionRequest, ProviderModelInfo } from '../../foundation/records/llmProvider';
import type { ReasoningEffort } from '../../foundation/records/model';
import type { StreamEvent } from '../../foundation/records/streamEvent';
import { OpenAICompatibleProvider, type ProviderAccess, type RequestBody } from './openAICompatibleProvider';
import { PROVIDER_DEFAULT_BASE_URLS } from './providerBaseUrls';

/**
 * Older names lead to the current models: "deepseek-r1" becomes "deepseek-v4-flash".
 */
const MODEL_IDS = {
  'deepseek-v4-flash': 'deepseek-v4-flash',
  'deepseek-v4-pro': 'deepseek-v4-pro',
  'deepseek-v3.2': 'deepseek-v4-flash',
  'deepseek-v3.2-reasoner': 'deepseek-v4-flash',
  'deepseek-r1': 'deepseek-v4-flash',
  'deepseek-v3': 'deepseek-v4-flash',
};

const THINKING_MODELS = ['deepseek-v4-flash', 'deepseek-v4-pro'];

/**
 * Six levels are reduced to three, so medium and high send the same value.
 */
const EFFORTS: Record<Exclude<ReasoningEffort, 'off'>, string> = {
  minimal: 'low',
  low: 'low',
  medium: 'high',
  high: 'high',
  xhigh: 'max',
  max: 'max',
};

export class DeepSeekProvider extends OpenAICompatibleProvider {
  /**
   * MODEL_IDS is spread last, so its entries win over equal keys in the map of the access.
   */
  constructor(access: ProviderAccess) {
    super({
      ...access,
      id: 'deepseek',
      displayName: 'DeepSeek',
      baseUrl: PROVIDER_DEFAULT_BASE_URLS.deepseek,
      modelIdMap: { ...access.modelIdMap, ...MODEL_IDS },
    });
  }

  override streamCompletion(request: CompletionRequest): AsyncGenerator<StreamEvent, void> {
    const isReasoner = this.resolveModelId(request.modelId) === 'deepseek-reasoner';
    return super.streamCompletion(isReasoner ? withInstructionsAsMessage(request) : request);
  }

  /**
   * The list is fixed, so no request is made.
   */
  override async listModels(): Promise<ProviderModelInfo[]> {
    return [
      { id: 'deepseek-v4-flash', displayName: 'DeepSeek V4 Flash', maxTokens: 1_000_000, supportsVision: false },
      { id: 'deepseek-v4-pro', displayName: 'DeepSeek V4 Pro', maxTokens: 1_000_000, supportsVision: false },
    ];
  }

  protected override applyThinkingParams(body: RequestBody, request: CompletionRequest): void {
    if (!THINKING_MODELS.includes(this.resolveModelId(request.modelId))) return;
    // An explicit effort wins over the switch. With thinkingEnabled alone the effort is high, and
    // with neither it is off, which is sent as disabled and not just left out.
    const effort = request.reasoningEffort ?? (request.thinkingEnabled ? 'high' : 'off');
    if (effort === 'off') {
      body.thinking = { type: 'disabled' };
    } else {
      body.thinking = { type: 'enabled' };
      body.reasoning_effort = EFFORTS[effort];
      // The tools and messages must already be in the body when this runs.
      if (body.tools) body.messages = listOf(body.messages).map(withThoughts);
    }
  }
}

/**
 * With thinking and tools, DeepSeek requires the thoughts in every message of the model. Unknown ones are left empty.
 */
function withThoughts(message: unknown): unknown {
  // The empty field comes first in the spread, so thoughts that the message already has replace
  // it.
  return fieldsOf(message).role === 'assistant' ? { reasoning_content: '', ...fieldsOf(message) } : message;
}

/** The old reasoning model supports neither a system prompt nor a temperature. */
function withInstructionsAsMessage(request: CompletionRequest): CompletionRequest {
  const { systemPrompt, temperature: _, ...rest } = request;
  if (!systemPrompt) return request;
  const content = `<system_instructions>\n${systemPrompt}\n</system_instructions>\n\nPlease follow the above instructions carefully.`;
  // The instructions go before the conversation as a user message. The caller's request and its
  // messages array stay unchanged.
  return { ...rest, messages: [{ role: 'user', content }, ...request.messages] };
}
