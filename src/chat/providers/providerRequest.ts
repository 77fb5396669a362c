import { errorMessage } from '../../../common/errorMessage';
import { isJsonObject, parseJson } from '../../../common/jsonObject';
import { encodeJson } from '../../foundation/api/encodeJson';
import { createLineParser, readParsed } from '../../foundation/api/eventStream';
import type { StreamErrorCode, StreamEvent } from '../../foundation/records/streamEvent';
import { t } from '../../i18n/translate';
import { errorReason } from './errorReason';

export type StreamErrorEvent = Extract<StreamEvent, { type: 'error' }>;

export interface ProviderRequest {
  url: string;
  apiKey: string;
  body: Record<string, unknown>;
  /** Begins the message about an HTTP error. */
  label: string;
  signal?: AbortSignal;
  /** Sent once more in place of `body`, when the provider refuses that one and names this field of it. */
  bodyWithout?: { field: RegExp; body: Record<string, unknown> };
}

const EXCERPT_MAX_LENGTH = 200;

export const REQUEST_ABORTED: StreamErrorEvent = { type: 'error', message: 'Request aborted', code: 'ABORTED' };

/** Sends a request that is answered by a stream. Gives the stream, or the event that ends the turn. */
export async function openProviderStream(
  request: ProviderRequest,
): Promise<ReadableStream<Uint8Array> | StreamErrorEvent> {
  const { url, apiKey, body, label, signal, bodyWithout } = request;
  let reply: Response;
  try {
    reply = await fetch(url, {
      method: 'POST',
      headers: providerHeaders(url, apiKey),
      body: await encodeJson(body),
      signal,
    });
  } catch (error) {
    if (isAbort(error, signal)) return REQUEST_ABORTED;
    return { type: 'error', message: `Network error: ${describeError(error, apiKey)}`, code: 'NETWORK' };
  }
  if (!reply.ok) {
    const answer = await reply.text().catch(() => '');
    if ([400, 422].includes(reply.status) && bodyWithout?.field.test(answer)) {
      return openProviderStream({ ...request, body: bodyWithout.body, bodyWithout: undefined });
    }
    return {
      type: 'error',
      message: describeHttpError(reply.status, answer, label, apiKey),
      code: classifyHttpError(reply.status),
    };
  }
  return reply.body ?? { type: 'error', message: 'No response body', code: 'UNKNOWN' };
}

/**
 * Yields the objects that the `data:` lines of a stream carry, until "[DONE]" or the end. Line by line, because not every
 * provider puts an empty line between its events. An answer that is no stream counts as one object.
 */
export async function* readDataObjects(
  body: ReadableStream<Uint8Array>,
  signal?: AbortSignal,
): AsyncGenerator<Record<string, unknown>, void> {
  let hasEvents = false;
  let plainText = '';
  for await (const line of readParsed(body, createLineParser(), signal)) {
    const [, data] = /^\s*data:(.*)$/.exec(line) ?? [];
    if (data === undefined) {
      // A server that lets the user wait may send comments.
      if (!hasEvents && !line.startsWith(':')) plainText += `${line}\n`;
      continue;
    }
    hasEvents = true;
    if (data.trim() === '[DONE]') return;
    const value = parseJson(data);
    if (isJsonObject(value) || (Array.isArray(value) && value.length > 0)) yield toFields(value);
  }
  if (!hasEvents && plainText.trim()) yield toFields(parseJson(plainText) ?? notAReply(plainText));
}

/** Google puts an error into a list. */
function toFields(value: unknown): Record<string, unknown> {
  return isJsonObject(value) ? value : { error: value };
}

function notAReply(text: string): string {
  return `This is not the answer of a model: ${text.trim().slice(0, EXCERPT_MAX_LENGTH)}`;
}

const CHAT_PATH = /\/chat\/completions$/;

/** Some enter the whole address at which chats are answered. */
export function withoutChatPath(baseUrl: string): string {
  return baseUrl.replace(/\/+$/, '').replace(CHAT_PATH, '');
}

/** The protocol's paths follow a version, which some base URLs end in. A whole address is taken as it was meant. */
export function withVersion(baseUrl: string): string {
  const url = withoutChatPath(baseUrl);
  return /\/v\d+$/.test(url) || CHAT_PATH.test(baseUrl) ? url : `${url}/v1`;
}

export function providerHeaders(url: string, apiKey: string): Record<string, string> {
  return { 'Content-Type': 'application/json', Authorization: `Bearer ${apiKey}`, ...browserAccessHeaders(url) };
}

/** Anthropic answers a page only when the page says that it means to call from a browser. */
export function browserAccessHeaders(url: string): Record<string, string> {
  const isAnthropic = URL.canParse(url) && new URL(url).hostname === 'api.anthropic.com';
  return isAnthropic ? { 'anthropic-dangerous-direct-browser-access': 'true' } : {};
}

/** What the provider says about an error, else the status and the beginning of its answer. */
export function describeHttpError(status: number, answer: string, label: string, apiKey: string): string {
  const json = parseJson(answer);
  const excerpt = answer && json === undefined ? `: ${answer.slice(0, EXCERPT_MAX_LENGTH)}` : '';
  return withoutKey(errorReason(json) || `${label} (${status})${excerpt}`, apiKey);
}

/** Whether a reply ended because it had used all the tokens that it may have, in the words of any provider. */
export function isUsedUp(finishReason: string): boolean {
  return /^(length|model_length|max_(output_)?tokens)$/i.test(finishReason);
}

/** For a reply that ended in the middle because something went wrong, or the provider disliked it. Null for any other. */
export function describeBreakOff(providerName: string, finishReason: string): string | null {
  const isBrokenOff = /^(content_filter|safety|sensitive|insufficient_system_resource|network_error|error)$/i;
  return isBrokenOff.test(finishReason) ? `${providerName} broke off the answer (${finishReason}).` : null;
}

/** For a stream that ended without a word of an answer, as far as anybody here can understand it. */
export function describeEmptyReply(
  providerName: string,
  { hasThoughts, finishReason }: { hasThoughts: boolean; finishReason: string },
): string {
  if (hasThoughts) return t('chat.error.only_thoughts');
  const reason = finishReason && finishReason !== 'stop' ? ` (${finishReason})` : '';
  return `${providerName} sent no answer that could be understood${reason}.`;
}

export function describeError(error: unknown, apiKey: string): string {
  return withoutKey(errorMessage(error), apiKey);
}

export function classifyHttpError(status: number): StreamErrorCode {
  if (status === 401 || status === 403) return 'AUTH';
  if (status === 429) return 'RATE_LIMIT';
  return status >= 500 ? 'NETWORK' : 'UNKNOWN';
}

export function isAbort(error: unknown, signal?: AbortSignal): boolean {
  return signal?.aborted === true || (error instanceof Error && error.name === 'AbortError');
}

/**
 * Error texts are shown and stored, and some servers and runtimes repeat the key in them. A short key is no secret but
 * a word that a server of one's own asks for, which may stand in any text.
 */
export function withoutKey(text: string, apiKey: string): string {
  return apiKey.length < 8 ? text : text.replaceAll(apiKey, '…');
}
