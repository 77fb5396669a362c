/*
 * Tests the parser on its own with a fixed stream cut at different places, then the reader around
 * it with endless or very fast bodies. The parser must return the same events however the bytes
 * are divided. The reader must cancel the body whenever it stops early, and must leave room for an
 * abort to arrive.
 */
import { expect, test, vi } from 'vitest';
import { createEventStreamParser, readSseDataFrames } from './eventStream';

const STREAM = [
  ': a comment alone is no event',
  '',
  'event: delta',
  'data: {"text":"Zoë 🦊"}',
  '',
  'data:two',
  'data: lines',
  '',
  'data: [DONE]',
  '',
  'data: not closed by an empty line',
].join('\n');
/**
 * The comment yields nothing, the two `data:` lines of one event are joined by a line feed, and
 * the last event is only released by the final call without a chunk.
 */
const EVENTS = ['{"text":"Zoë 🦊"}', 'two\nlines', '[DONE]', 'not closed by an empty line'];

test.each([
  { ending: 'LF', text: STREAM },
  { ending: 'CR LF', text: STREAM.replaceAll('\n', '\r\n') },
])('finds the same events wherever a stream with $ending is cut', ({ text }) => {
  // Cutting bytes instead of characters also splits `ë` and the emoji, which the decoder has to
  // hold back until the rest arrives.
  const bytes = new TextEncoder().encode(text);
  for (let cut = 0; cut <= bytes.length; cut++) {
    const parse = createEventStreamParser();
    // At both ends of the loop one chunk is empty. That must not count as the end, which only a
    // call without an argument marks.
    expect([...parse(bytes.slice(0, cut)), ...parse(bytes.slice(cut)), ...parse()]).toEqual(EVENTS);
  }
  const parse = createEventStreamParser();
  expect([...bytes].flatMap((byte) => parse(Uint8Array.of(byte))).concat(parse())).toEqual(EVENTS);
});

test('cancels the body if the reader stops early or the signal aborts', async () => {
  const onCancel = vi.fn();
  const endless = () =>
    new ReadableStream<Uint8Array>({
      pull: (controller) => controller.enqueue(new TextEncoder().encode('data: x\n\n')),
      cancel: onCancel,
    });

  for await (const data of readSseDataFrames(endless())) {
    expect(data).toBe('x');
    break;
  }
  // Leaving the loop calls the generator's `return`, which runs its `finally` block.
  expect(onCancel).toHaveBeenCalledTimes(1);

  const abort = new AbortController();
  const frames = readSseDataFrames(endless(), abort.signal);
  // A generator does nothing before its first `next`, so this makes it take the reader before the
  // abort.
  await frames.next();
  abort.abort();
  await expect(frames.next()).rejects.toThrow(expect.objectContaining({ name: 'AbortError' }));
  expect(onCancel).toHaveBeenCalledTimes(2);
});

test('can be aborted even if the body arrives without a pause', async () => {
  let size = 0;
  const flood = new ReadableStream<Uint8Array>({
    // The limit lets the test fail instead of hanging: without pauses, the timer below couldn't
    // run, and the body would end normally.
    pull: (controller) => (size++ < 1_000_000 ? controller.enqueue(Uint8Array.of(0x78)) : controller.close()),
  });
  const abort = new AbortController();
  setTimeout(() => abort.abort());
  await expect(readSseDataFrames(flood, abort.signal).next()).rejects.toThrow('Aborted');
});
