/*
 * Runs `fetchInTime` and `fetchReply` against a fake `fetch`, with a clock that the tests move by
 * hand. A test starts a request, lets text arrive through `send`, advances the time and compares
 * the text or the name of the error. `send` and `end` belong to the latest request, so a test must
 * finish with one request before it starts the next.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { fetchInTime, fetchReply } from './fetchInTime';

let send: (text: string) => void;
let end: () => void;

/** Installs a fake `fetch` whose responses contain only what the test sends. */
beforeEach(() => {
  // Only these two functions are faked, so promises and streams work as usual while the tests skip
  // minutes.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  vi.stubGlobal('fetch', (_address: string, { signal }: { signal: AbortSignal }) => {
    const body = new TransformStream<Uint8Array, Uint8Array>();
    const writer = body.writable.getWriter();
    const reply = new Response(body.readable);
    return new Promise<Response>((resolve, reject) => {
      // Rejects with the signal's own reason, so that a timeout and a cancellation keep different
      // names.
      signal.addEventListener('abort', () => reject(signal.reason));
      send = (text) => {
        // The first text also delivers the response itself. Later calls change nothing here,
        // because a promise settles once.
        resolve(reply);
        void writer.write(new TextEncoder().encode(text));
      };
      end = () => void writer.close();
    });
  });
});

afterEach(() => void vi.useRealTimers());

/**
 * Turns a failure into its name, so a request that fails while the clock advances causes no
 * unhandled rejection.
 */
async function readText(...request: Parameters<typeof fetchInTime>): Promise<string> {
  try {
    return await (await fetchInTime(...request)).text();
  } catch (error) {
    return (error as Error).name;
  }
}

test('a request without a response, or with one that stops halfway, times out', async () => {
  const silent = readText('/silent');
  await vi.advanceTimersByTimeAsync(30_000);
  expect(await silent).toBe('TimeoutError');

  const broken = readText('/broken');
  send('{"success":');
  // The text has restarted the limit of 30,000 ms, which now passes while the body is being read.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(await broken).toBe('TimeoutError');
});

test('slow responses and large uploads do not time out, and the caller can still cancel', async () => {
  const slow = readText('/slow');
  for (const part of ['a', 'b', 'c', 'd']) {
    send(part);
    // The response takes 80,000 ms in total, but no gap reaches 30,000 ms.
    await vi.advanceTimersByTimeAsync(20_000);
  }
  end();
  expect(await slow).toBe('abcd');

  const canceling = new AbortController();
  const upload = readText('/upload', { body: 'x'.repeat(5_000_000), signal: canceling.signal });
  // The upload may take 5,000,000 / 50 + 30,000 = 130,000 ms, so it is still waiting when the
  // caller cancels.
  await vi.advanceTimersByTimeAsync(100_000);
  canceling.abort();
  expect(await upload).toBe('AbortError');
});

test('the reply of a model may be silent for minutes, and on this machine for any time', async () => {
  // The signal is required: a local request reaches the fake `fetch` unchanged, and that listens
  // to it.
  const ask = (address: string) =>
    fetchReply(address, { signal: new AbortController().signal })
      .then((reply) => reply.text())
      .catch((error: Error) => error.name);
  const remote = ask('https://example.com/chat');
  await vi.advanceTimersByTimeAsync(500_000);
  send('one');
  // 500,000 ms of silence were within the limit of 600,000 ms, but after the text has restarted
  // it, 700,000 ms are not.
  await vi.advanceTimersByTimeAsync(700_000);
  expect(await remote).toBe('TimeoutError');

  const local = ask('http://localhost:11434/v1/chat');
  await vi.advanceTimersByTimeAsync(5_000_000);
  send('one');
  end();
  expect(await local).toBe('one');
});

test('a response without a body arrives, even if the browser gives it a stream', async () => {
  const reply = new Response(null, { status: 204 });
  // Imitates the stream that Chromium supplies. Wrapping this reply in a new `Response` would
  // throw because of its status, so the same object must come back.
  Object.defineProperty(reply, 'body', { value: new ReadableStream() });
  vi.stubGlobal('fetch', async () => reply);
  expect(await fetchInTime('/deleted')).toBe(reply);
});
