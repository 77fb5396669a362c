import { isOnThisMachine } from './isOnThisMachine';

/** A connection can break without an error. Without a timeout, the request would then wait forever. */
const SILENCE_LIMIT_MS = 30_000;
/** Models can think for minutes without sending anything. */
const REPLY_SILENCE_LIMIT_MS = 600_000;
/** `fetch` doesn't report the progress of an upload, so each one gets the time that a slow connection needs. */
const SLOWEST_BYTES_PER_MS = 50;
/** Chromium gives responses with these statuses a body stream, but the `Response` constructor refuses to accept one. */
const STATUSES_WITHOUT_BODY = [204, 205];

interface TimedRequest extends RequestInit {
  /** How long nothing may arrive. Increase it for requests that take the server longer. */
  silenceLimitMs?: number;
}

/**
 * Watchdog timer: `fetch` that rejects with a TimeoutError if nothing arrives for a while. As long as data arrives, a
 * response may take any time. Use `fetchReply` for replies of models.
 */
export async function fetchInTime(
  address: RequestInfo | URL,
  { silenceLimitMs = SILENCE_LIMIT_MS, signal, ...request }: TimedRequest = {},
): Promise<Response> {
  const silence = new AbortController();
  let answer: TransformStreamDefaultController | null = null;
  let timer = setTimeout(giveUp, silenceLimitMs + sizeOf(request.body) / SLOWEST_BYTES_PER_MS);

  function giveUp(): void {
    const failure = new DOMException('The server does not answer.', 'TimeoutError');
    // Otherwise reading the rest of the body would fail with an AbortError, as if the caller had cancelled it.
    answer?.error(failure);
    silence.abort(failure);
  }

  function goOnWaiting(): void {
    clearTimeout(timer);
    timer = setTimeout(giveUp, silenceLimitMs);
  }

  try {
    const signals = signal ? [signal, silence.signal] : [silence.signal];
    const reply = await fetch(address, { ...request, signal: AbortSignal.any(signals) });
    if (!reply.body || STATUSES_WITHOUT_BODY.includes(reply.status)) {
      clearTimeout(timer);
      return reply;
    }
    const watch = new TransformStream<Uint8Array<ArrayBuffer>, Uint8Array<ArrayBuffer>>({
      start(controller) {
        answer = controller;
        goOnWaiting();
      },
      transform(chunk, controller) {
        goOnWaiting();
        controller.enqueue(chunk);
      },
      flush: () => clearTimeout(timer),
    });
    return new Response(reply.body.pipeThrough(watch), reply);
  } catch (error) {
    clearTimeout(timer);
    throw error;
  }
}

/**
 * `fetchInTime` for the reply of a model. Without a limit for servers on this machine: they may need very long to read
 * a prompt, and their connections can't break unnoticed.
 */
export function fetchReply(address: string, request: RequestInit): Promise<Response> {
  if (isOnThisMachine(address)) return fetch(address, request);
  return fetchInTime(address, { ...request, silenceLimitMs: REPLY_SILENCE_LIMIT_MS });
}

function sizeOf(body: BodyInit | null | undefined): number {
  if (body instanceof FormData) return [...body.values()].reduce((sum, value) => sum + sizeOf(value), 0);
  if (body instanceof Blob) return body.size;
  if (typeof body === 'string') return body.length;
  return body instanceof ArrayBuffer || ArrayBuffer.isView(body) ? body.byteLength : 0;
}
