/*
 * Sends each plain completion either to the Responses API or to the inherited chat-completions
 * endpoint. The choice depends on whether the turn searches the web, carries files or should show
 * thoughts. The Responses path first loads the files, then builds one body and streams it, and a
 * failed load ends the turn with a single error event. Turns with tools keep the inherited loop,
 * so their bodies are shaped only by the two overridden hooks. Both paths take the effort from the
 * same lookup, so a model gets the same replacement on either.
 */
import { errorMessage } from '../../../common/errorMessage';
import type { CloudAttachmentSource, CompletionRequest } from '../../foundation/records/llmProvider';
import type { ReasoningEffort } from '../../foundation/records/model';
import type { StreamEvent } from '../../foundation/records/streamEvent';
import { isProviderOwnModelId } from '../models/modelIds';
import { type CloudAttachmentPayload, materializeCloudAttachments } from './cloud/cloudAttachments';
import { OpenAICompatibleProvider, type ProviderAccess, type RequestBody } from './openAICompatibleProvider';
import { PROVIDER_DEFAULT_BASE_URLS } from './providerBaseUrls';
import { isAbort, REQUEST_ABORTED } from './providerRequest';
import { readResponsesApiStream } from './readResponsesApiStream';
import { buildResponsesRequest, type FilePart, INCLUDE_SEARCH_SOURCES } from './responsesRequest';

/** The models that accept an effort, each with its replacements for efforts that it doesn't support. */
const EFFORT_MODELS = new Map<string, Partial<Record<ReasoningEffort, ReasoningEffort>>>([
  ['gpt-6-astra', { off: 'low', minimal: 'low' }],
  ['gpt-5.6-sol', { minimal: 'low' }],
  ['gpt-5.6-terra', { minimal: 'low' }],
  ['gpt-5.6-luna', { minimal: 'low' }],
  ['gpt-5.5', { max: 'xhigh' }],
  ['gpt-5.5-pro', { max: 'xhigh' }],
  ['gpt-5.4', { max: 'xhigh' }],
  ['gpt-5.4-pro', { max: 'xhigh' }],
]);

export class OpenAIProvider extends OpenAICompatibleProvider {
  constructor(access: ProviderAccess) {
    super({ ...access, id: 'openai', displayName: 'OpenAI', baseUrl: PROVIDER_DEFAULT_BASE_URLS.openai });
  }

  supportsNativeWebSearch(modelId: string): boolean {
    // Resolved first, because the sets below hold the provider's own ids and not catalogue ids.
    // The mini model searches but has no entry in the map, so chat-completions requests never
    // carry an effort for it.
    const model = this.resolveModelId(modelId);
    return EFFORT_MODELS.has(model) || model === 'gpt-5.4-mini';
  }

  supportsNativeFileInput(modelId: string, mimeType: string): boolean {
    // Parameters and case don't matter: "Application/PDF; name=a" still counts as a PDF.
    const isPdf = mimeType.split(';', 1)[0]?.trim().toLowerCase() === 'application/pdf';
    // Matches "gpt-5.5", "o3" and "o3-mini", but neither "gpt-image-1" nor "o3x".
    return isPdf && /^(gpt-(?!image-)|o\d(-|$))/.test(this.resolveModelId(modelId));
  }

  /** Only the Responses API can search the web, read files and return thoughts. */
  override streamCompletion(request: CompletionRequest): AsyncGenerator<StreamEvent, void> {
    const searchesItself = request.webSearchEnabled === true && this.supportsNativeWebSearch(request.modelId);
    // Search and files need the Responses API even on the user's own server; only thoughts alone
    // leave such a request on chat completions.
    const showsThoughts = this.responsesEffortFor(request) && !this.isOnOwnServer(request);
    const needsResponsesApi = searchesItself || fileParts(request).length > 0 || showsThoughts;
    return needsResponsesApi
      ? this.streamResponsesApiCompletion(request, searchesItself)
      : super.streamCompletion(request);
  }

  protected override applyThinkingParams(body: RequestBody, request: CompletionRequest): void {
    if (!EFFORT_MODELS.has(this.resolveModelId(request.modelId))) return;
    // An explicit "off" becomes "none" for gpt-5.5, but "low" for gpt-6-astra, whose replacement
    // wins. With no effort set and thinking disabled, gpt-5.5 gets no field at all.
    const effort = this.responsesEffortFor(request) ?? (request.reasoningEffort === 'off' ? 'none' : undefined);
    if (effort) body.reasoning_effort = effort;
  }

  /**
   * Runs last in building the body, when the limit and temperature are already set. The key test
   * passes through here too, so its limit is renamed as well.
   */
  protected override finalizeRequestBody(body: RequestBody): void {
    if ('max_tokens' in body) body.max_completion_tokens = body.max_tokens;
    delete body.max_tokens;
    delete body.temperature;
  }

  /**
   * Whether the model runs on the user's own server. Such servers often have no Responses API, and return thoughts
   * without it.
   */
  private isOnOwnServer({ modelId }: CompletionRequest): boolean {
    const hasOwnAddress = this.effectiveBaseUrl !== PROVIDER_DEFAULT_BASE_URLS.openai;
    return hasOwnAddress && isProviderOwnModelId(this.id, modelId);
  }

  /** Returns undefined if the model shouldn't reason. */
  private responsesEffortFor({ modelId, reasoningEffort, thinkingEnabled }: CompletionRequest) {
    const model = this.resolveModelId(modelId);
    // An explicit effort wins over the thinking switch. For example, "max" on gpt-5.5 becomes
    // "xhigh", while a model without an entry keeps the effort as it is.
    const effort = reasoningEffort ?? (thinkingEnabled ? 'high' : 'off');
    const accepted = EFFORT_MODELS.get(model)?.[effort] ?? effort;
    return accepted === 'off' ? undefined : accepted;
  }

  private async *streamResponsesApiCompletion(
    request: CompletionRequest,
    searchesItself: boolean,
  ): AsyncGenerator<StreamEvent, void> {
    const { signal } = request;
    const parts = fileParts(request);
    let files: CloudAttachmentPayload[];
    try {
      files = await materializeCloudAttachments(parts.map(toAttachmentSource), { signal });
    } catch (error) {
      if (isAbort(error, signal)) yield REQUEST_ABORTED;
      else yield { type: 'error', message: describeFileError(error), code: 'UNKNOWN' };
      return;
    }

    const body = buildResponsesRequest(this.resolveModelId(request.modelId), request, (part) => {
      // Finds the file by object identity, so the callback must receive the very parts collected
      // above, and the loaded files must keep their order.
      const file = files[parts.indexOf(part)];
      return { type: 'input_file', filename: part.fileName, file_data: file?.data_url, detail: 'auto' };
    });
    // Must come before the fallback body is copied from this one, or a retry would lose the
    // search.
    if (searchesItself) Object.assign(body, { tools: [{ type: 'web_search' }], include: INCLUDE_SEARCH_SOURCES });

    const effort = this.responsesEffortFor(request);
    // Only an explicit "off" counts here; an unset effort leaves the field out.
    const readsWithoutReasoning = parts.length > 0 && !searchesItself && request.reasoningEffort === 'off';
    if (effort) body.reasoning = { effort, summary: 'auto' };
    else if (readsWithoutReasoning) body.reasoning = { effort: 'none' };

    const url = `${this.versionedBaseUrl()}/responses`;
    // Accounts that OpenAI hasn't verified can let a model think, but not read its thoughts.
    const bodyWithout = effort && { field: /reasoning\.summary/, body: { ...body, reasoning: { effort } } };
    yield* readResponsesApiStream({
      url,
      apiKey: this.apiKey,
      body,
      providerLabel: 'OpenAI',
      signal,
      ...(bodyWithout && { bodyWithout }),
    });
  }
}

/**
 * Returns the message's own part objects, not copies, in conversation order. Plain text and other
 * roles contribute nothing.
 */
function fileParts({ messages }: CompletionRequest): FilePart[] {
  return messages
    .flatMap(({ role, content }) => (role === 'user' && typeof content !== 'string' ? content : []))
    .filter((part) => part.type === 'file');
}

function toAttachmentSource({ fileName, mimeType, sizeBytes, url }: FilePart): CloudAttachmentSource {
  return { type: 'file', name: fileName, mimeType, sizeBytes, sourceUrl: url };
}

/** The texts about the limits mention the product's cloud, which this request doesn't use. */
function describeFileError(error: unknown): string {
  const reason = errorMessage(error)
    .replace(/^Cloud Chat supports/, 'This request supports')
    .replace(/cloud (attachments?)/gi, '$1');
  return `Unable to prepare PDF attachment: ${reason}`;
}
