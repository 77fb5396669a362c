import { createLineParser, readParsed } from '../../foundation/eventStream';
import { fieldsOf, parseJsonObject } from '../../foundation/jsonObject';
import type { StreamErrorCode, StreamEvent } from '../../foundation/records/streamEvent';
import { textOf } from './jsonValue';

export type StreamErrorEvent = Extract<StreamEvent, { type: 'error' }>;

export interface ProviderRequest {
  url: string;
  apiKey: string;
  body: Record<string, unknown>;
  /** Begins the message about an HTTP error. */
  label: string;
  signal?: AbortSignal;
}

export const REQUEST_ABORTED: StreamErrorEvent = { type: 'error', message: 'Request aborted', code: 'ABORTED' };

/** Sends a request that is answered by a stream. Gives the stream, or the event that ends the turn. */
export async function openProviderStream({
  url,
  apiKey,
  body,
  label,
  signal,
}: ProviderRequest): Promise<ReadableStream<Uint8Array> | StreamErrorEvent> {
  let reply: Response;
  try {
    reply = await fetch(url, {
      method: 'POST',
      headers: providerHeaders(url, apiKey),
      body: JSON.stringify(body),
      signal,
    });
  } catch (error) {
    if (isAbort(error, signal)) return REQUEST_ABORTED;
    return { type: 'error', message: `Network error: ${describeError(error, apiKey)}`, code: 'NETWORK' };
  }
  if (!reply.ok) {
    return {
      type: 'error',
      message: await describeHttpError(reply, label, apiKey),
      code: classifyHttpError(reply.status),
    };
  }
  return reply.body ?? { type: 'error', message: 'No response body', code: 'UNKNOWN' };
}

/**
 * Yields the objects that the `data: ` lines of a stream carry, until "[DONE]" or the end. Line by line, because not
 * every provider puts an empty line between its events.
 */
export async function* readDataObjects(
  body: ReadableStream<Uint8Array>,
  signal?: AbortSignal,
): AsyncGenerator<Record<string, unknown>, void> {
  for await (const line of readParsed(body, createLineParser(), signal)) {
    const [, data] = /^\s*data: (.*)$/.exec(line) ?? [];
    if (data?.trim() === '[DONE]') return;
    const fields = data && parseJsonObject(data);
    if (fields) yield fields;
  }
}

/** The protocol's paths follow a version, which some base URLs end in. */
export function withVersion(baseUrl: string): string {
  return /\/v\d+$/.test(baseUrl) ? baseUrl : `${baseUrl}/v1`;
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
export async function describeHttpError(reply: Response, label: string, apiKey: string): Promise<string> {
  const text = await reply.text().catch(() => '');
  const json = parseJsonObject(text);
  const reason = textOf(fieldsOf(json?.error).message);
  const excerpt = text && !json ? `: ${text.slice(0, 200)}` : '';
  return withoutKey(reason || `${label} (${reply.status})${excerpt}`, apiKey);
}

export function describeError(error: unknown, apiKey: string): string {
  return withoutKey(error instanceof Error ? error.message : String(error), apiKey);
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
