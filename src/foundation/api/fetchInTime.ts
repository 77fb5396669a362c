/** A line can die without a word, and whoever waits for the answer would wait for ever. */
const SILENCE_LIMIT_MS = 30_000;
/** Nothing tells how far an upload has come, so each gets the time that a slow line needs. */
const SLOWEST_BYTES_PER_MS = 50;
/** Chromium gives their answers a stream all the same, but lets nobody make an answer with one. */
const STATUSES_WITHOUT_BODY = [204, 205];

interface TimedRequest extends RequestInit {
  /** For a server that has to work for longer before it answers. */
  silenceLimitMs?: number;
}

/**
 * Watchdog timer: `fetch` that fails with a TimeoutError once nothing has arrived for a while. What keeps arriving may
 * take as long as it needs. Not for the replies of models, which think in silence and can be stopped by the user.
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
    // The browser itself would call a body that breaks off a canceled one.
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

function sizeOf(body: BodyInit | null | undefined): number {
  if (body instanceof FormData) return [...body.values()].reduce((sum, value) => sum + sizeOf(value), 0);
  if (body instanceof Blob) return body.size;
  if (typeof body === 'string') return body.length;
  return body instanceof ArrayBuffer || ArrayBuffer.isView(body) ? body.byteLength : 0;
}
