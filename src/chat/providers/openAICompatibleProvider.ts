import { parseJson } from '../../../common/jsonObject';
import type {
  CompletionRequest,
  LLMProvider,
  ProviderMessage,
  ProviderModelInfo,
  ToolCall,
  ToolDefinition,
  ToolHandler,
} from '../../foundation/records/llmProvider';
import type { StreamEvent } from '../../foundation/records/streamEvent';
import { providerModelIdFromCatalogId } from '../models/modelIds';
import { ChatReply, type StreamedToolCall } from './chatReply';
import { errorReason } from './errorReason';
import {
  classifyHttpError,
  describeBreakOff,
  describeEmptyReply,
  describeError,
  isAbort,
  openProviderStream,
  providerHeaders,
  REQUEST_ABORTED,
  readDataObjects,
  withoutKey,
  withVersion,
} from './providerRequest';

interface ProviderOptions {
  id: string;
  displayName: string;
  baseUrl: string;
  apiKey: string;
  /** From catalogue ids to the provider's own. The first one is the model that `testConnection` asks. */
  modelIdMap?: Readonly<Record<string, string>>;
  customBaseUrl?: string | null;
}

/** What every provider class is made with; some know better than the catalogue what their models are called. */
export type ProviderAccess = Pick<ProviderOptions, 'apiKey' | 'customBaseUrl' | 'modelIdMap'>;

export type RequestBody = Record<string, unknown>;

const DEFAULT_TOOL_ITERATIONS = 4;

/** Some models count their thoughts too, and refuse a request that leaves no room for them. */
const KEY_TEST_MAX_TOKENS = 16;

/** A wrong address may never answer, and the user waits for the verdict on the key. */
const KEY_TEST_TIMEOUT_MS = 20_000;

/** A provider that speaks the chat-completions protocol, called directly with the user's own key. */
export class OpenAICompatibleProvider implements LLMProvider {
  readonly id: string;
  readonly displayName: string;
  protected readonly effectiveBaseUrl: string;
  protected readonly apiKey: string;
  private readonly modelIdMap: ReadonlyMap<string, string>;

  constructor({ id, displayName, baseUrl, apiKey, modelIdMap = {}, customBaseUrl }: ProviderOptions) {
    this.id = id;
    this.displayName = displayName;
    this.effectiveBaseUrl = (customBaseUrl || baseUrl).replace(/\/+$/, '');
    this.apiKey = apiKey;
    this.modelIdMap = new Map(Object.entries(modelIdMap));
  }

  async *streamCompletion(request: CompletionRequest): AsyncGenerator<StreamEvent, void> {
    const reply = new ChatReply(`thinking-${Date.now()}`);
    const body = this.buildBody(request, this.buildMessages(request));
    if (yield* this.streamReply(reply, body, request.signal)) yield { type: 'done', usage: reply.usage };
  }

  /** Lets the model call tools and answer with their results; the last of the iterations offers no tools. */
  async *streamWithTools(
    request: CompletionRequest,
    tools: ToolDefinition[],
    handler: ToolHandler,
    { maxIterations = DEFAULT_TOOL_ITERATIONS }: { maxIterations?: number } = {},
  ): AsyncGenerator<StreamEvent, void> {
    const messages = this.buildMessages(request);
    for (let iteration = 0; ; iteration++) {
      const isLast = iteration >= maxIterations - 1;
      const reply = new ChatReply(`thinking-${Date.now()}-${iteration}`);
      const body = this.buildBody(request, messages, {
        tools: tools.map((tool) => ({ type: 'function', function: tool })),
        tool_choice: isLast ? 'none' : 'auto',
      });
      if (!(yield* this.streamReply(reply, body, request.signal))) return;
      if (isLast || reply.toolCalls.length === 0) {
        yield { type: 'done', usage: reply.usage };
        return;
      }

      messages.push(toAssistantMessage(reply));
      for (const { id, name, arguments: toolArguments } of reply.toolCalls) {
        const call: ToolCall = { id, name, arguments: toolArguments };
        try {
          messages.push({ role: 'tool', tool_call_id: id, content: yield* handler(call, request.signal) });
        } catch (error) {
          if (isAbort(error, request.signal)) {
            yield REQUEST_ABORTED;
            return;
          }
          const reason = describeError(error, this.apiKey);
          messages.push({ role: 'tool', tool_call_id: id, content: `Tool "${name}" failed: ${reason}` });
        }
      }
    }
  }

  async listModels(): Promise<ProviderModelInfo[]> {
    return [];
  }

  /** Never throws. */
  async testConnection(): Promise<boolean> {
    return (await this.findKeyProblem()) === null;
  }

  /** Null only when the provider has answered a request with this key. Never throws. */
  async findKeyProblem(): Promise<KeyProblem | null> {
    const [probeModel] = this.modelIdMap.values();
    const probe = probeModel ? await this.ask(this.getCompletionsUrl(), this.buildProbe(probeModel)) : NO_ANSWER;
    if (isSuccess(probe)) return null;
    if (classifyHttpError(probe.status) === 'AUTH') return { reason: probe.reason, isNobodyThere: false };
    // The model may be missing or its quota used up, which says nothing about the key.
    const list = await this.ask(`${this.versionedBaseUrl()}/models`);
    if (isSuccess(list)) return null;
    return { reason: probe.reason || list.reason, isNobodyThere: [probe, list].every(isNoProvider) };
  }

  resolveModelId(modelId: string): string {
    return this.modelIdMap.get(modelId) ?? providerModelIdFromCatalogId(this.id, modelId) ?? modelId;
  }

  /** Translates the thinking switch and the effort into the provider's own parameters. */
  protected applyThinkingParams(_body: RequestBody, _request: CompletionRequest): void {}

  /** Has the last word on a request. */
  protected finalizeRequestBody(_body: RequestBody, _request: CompletionRequest): void {}

  /** The base URL with the version that the protocol's paths follow. */
  protected versionedBaseUrl(): string {
    return withVersion(this.effectiveBaseUrl);
  }

  private getCompletionsUrl(): string {
    return `${this.versionedBaseUrl()}/chat/completions`;
  }

  private buildMessages({ systemPrompt, messages }: CompletionRequest): unknown[] {
    const serialized = messages.map(({ role, content }) => ({ role, content: this.serializeContent(content) }));
    return systemPrompt ? [{ role: 'system', content: systemPrompt }, ...serialized] : serialized;
  }

  private serializeContent(content: ProviderMessage['content']): unknown {
    if (typeof content === 'string') return content;
    return content.map((part) => {
      if (part.type === 'text') return { type: 'text', text: part.text };
      if (part.type === 'image') return { type: 'image_url', image_url: { url: part.url } };
      throw new Error(`${this.displayName} native file input requires a provider-specific endpoint`);
    });
  }

  private buildBody(request: CompletionRequest, messages: unknown[], toolFields?: RequestBody): RequestBody {
    const body: RequestBody = {
      model: this.resolveModelId(request.modelId),
      messages,
      stream: true,
      stream_options: { include_usage: true },
      ...toolFields,
    };
    if (request.maxTokens !== undefined) body.max_tokens = request.maxTokens;
    if (request.temperature !== undefined) body.temperature = request.temperature;
    this.applyThinkingParams(body, request);
    this.finalizeRequestBody(body, request);
    return body;
  }

  /** Passes on what the reply says. False when it failed; its last event was the error then. */
  private async *streamReply(
    reply: ChatReply,
    body: RequestBody,
    signal: AbortSignal | undefined,
  ): AsyncGenerator<StreamEvent, boolean> {
    const url = this.getCompletionsUrl();
    const label = `${this.displayName} API error`;
    const stream = await openProviderStream({ url, apiKey: this.apiKey, body, label, signal });
    if (!(stream instanceof ReadableStream)) {
      yield stream;
      return false;
    }
    try {
      for await (const chunk of readDataObjects(stream, signal)) {
        const reason = errorReason(chunk.choices ? chunk.error : chunk);
        if (reason || chunk.error) {
          yield* reply.end();
          yield { type: 'error', message: withoutKey(reason || label, this.apiKey), code: 'UNKNOWN' };
          return false;
        }
        yield* reply.read(chunk);
      }
      yield* reply.end();
      // Some models call tools that nobody has offered them.
      const isToolCall = body.tool_choice === 'auto' && reply.toolCalls.length > 0;
      const message =
        reply.isEmpty && !isToolCall
          ? describeEmptyReply(this.displayName, reply)
          : describeBreakOff(this.displayName, reply.finishReason);
      if (message === null) return true;
      yield { type: 'error', message, code: 'UNKNOWN', usage: reply.usage };
      return false;
    } catch (error) {
      if (isAbort(error, signal)) {
        yield* reply.end();
        yield REQUEST_ABORTED;
      } else {
        yield { type: 'error', message: `Stream error: ${describeError(error, this.apiKey)}`, code: 'UNKNOWN' };
      }
      return false;
    }
  }

  /** Asks as a turn does, so that what a model refuses there can't pass here, nor the other way round. */
  private buildProbe(modelId: string): RequestBody {
    const request: CompletionRequest = {
      modelId,
      messages: [{ role: 'user', content: 'Hi' }],
      maxTokens: KEY_TEST_MAX_TOKENS,
      reasoningEffort: 'off',
    };
    const { stream_options: _, ...body } = this.buildBody(request, this.buildMessages(request));
    return { ...body, stream: false };
  }

  private async ask(url: string, body?: RequestBody): Promise<PlainAnswer> {
    try {
      const reply = await fetch(url, {
        method: body ? 'POST' : 'GET',
        headers: providerHeaders(url, this.apiKey),
        body: JSON.stringify(body),
        signal: AbortSignal.timeout(KEY_TEST_TIMEOUT_MS),
      });
      const answer = parseJson(await reply.text());
      return { status: reply.status, answer, reason: withoutKey(errorReason(answer), this.apiKey) };
    } catch {
      return NO_ANSWER;
    }
  }
}

/** Why a key could not be verified. */
export interface KeyProblem {
  /** What the provider says about it, or nothing. */
  reason: string;
  /** No provider answers at the address, so that nothing is known of the key. */
  isNobodyThere: boolean;
}

interface PlainAnswer {
  /** 0 when there was none. */
  status: number;
  answer?: unknown;
  reason: string;
}

const NO_ANSWER: PlainAnswer = { status: 0, reason: '' };

/** Some services report a refused key with a status of success, and a wrong address may answer with a web page. */
function isSuccess({ status, answer, reason }: PlainAnswer): boolean {
  return status >= 200 && status < 300 && answer !== undefined && reason === '';
}

/** A web page, a missing path, or no answer at all. */
function isNoProvider({ status, answer }: PlainAnswer): boolean {
  return status === 404 || (answer === undefined && classifyHttpError(status) !== 'AUTH');
}

/** What the model has said, as the next request must repeat it. */
function toAssistantMessage({ text, reasoning, toolCalls }: ChatReply): unknown {
  return {
    role: 'assistant',
    content: text || null,
    ...(reasoning && { reasoning_content: reasoning }),
    tool_calls: toolCalls.map(serializeToolCall),
  };
}

function serializeToolCall({ id, name, arguments: toolArguments, thoughtSignature }: StreamedToolCall): unknown {
  return {
    id,
    type: 'function',
    function: { name, arguments: toolArguments || '{}' },
    ...(thoughtSignature && { extra_content: { google: { thought_signature: thoughtSignature } } }),
  };
}
