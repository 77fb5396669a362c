/*
 * Checks which events `streamAIReply` yields and how it ends, for whole, broken and refused
 * replies. Each case stubs `fetch` with one prepared response and reads the generator to its end.
 * `readReply` then reduces the outcome to the joined text and the error, if there was one.
 */
import { expect, test, vi } from 'vitest';
import { type AIReplyEvent, streamAIReply } from './communityStream';

/**
 * The identity is the same by default, so a case has to name another message explicitly to break
 * it.
 */
const frame = (seq: number, event: object, message_id = 'm1') => JSON.stringify({ message_id, seq, event });
const content = (seq: number, delta: string) => frame(seq, { type: 'content', delta });

// The first case also shows that numbers may skip, here from 2 to 5, and that an event of another
// type, such as "usage", yields nothing.
test.each([
  {
    reply: 'ends normally after "done", even without the closing frame',
    frames: [content(1, 'Hel'), frame(2, { type: 'usage' }), content(5, 'lo'), frame(6, { type: 'done' })],
    expected: { text: 'Hello', error: null },
  },
  {
    reply: 'is interrupted if it closes before "done"',
    frames: [content(1, 'Hel'), '[DONE]'],
    expected: { text: 'Hel', error: { code: 'STREAM_INTERRUPTED' } },
  },
  {
    reply: 'is interrupted if the body ends before "done"',
    frames: [content(1, 'Hel')],
    expected: { text: 'Hel', error: { code: 'STREAM_INTERRUPTED' } },
  },
  {
    reply: 'is interrupted if the body ends within a frame',
    frames: [content(1, 'Hel')],
    rest: 'data: {"message_id":"m1","se',
    expected: { text: 'Hel', error: { code: 'STREAM_INTERRUPTED' } },
  },
  {
    reply: 'fails if a frame arrives twice',
    frames: [content(1, 'Hel'), content(1, 'Hel')],
    expected: { text: 'Hel', error: { message: 'Community AI stream sequence is not increasing.' } },
  },
  {
    reply: 'fails if it changes to another message',
    frames: [content(1, 'Hel'), frame(2, { type: 'content', delta: 'x' }, 'm2')],
    expected: { text: 'Hel', error: { message: 'Community AI stream changed message identity.' } },
  },
  {
    reply: 'yields the error of the model, then fails with it',
    frames: [frame(1, { type: 'error', error: ' ' })],
    expected: { text: '!', error: { message: 'Community AI could not finish this reply.' } },
  },
])('a reply $reply', async ({ frames, rest = '', expected }) => {
  // The blank line completes a frame. `rest` gets none, so it stays an incomplete frame at the end
  // of the body.
  const body = frames.map((data) => `data: ${data}\r\n\r\n`).join('') + rest;
  // The charset is there because the check of the content type must accept parameters.
  respondWith(new Response(body, { headers: { 'Content-Type': 'text/event-stream; charset=utf-8' } }));
  // Compares only the listed properties, so the interrupted cases pin the code and not the
  // wording.
  expect(await readReply()).toMatchObject(expected);
});

// The second body isn't JSON, so its message has to come from the status.
test.each([
  {
    status: 429,
    body: '{"error":{"code":"RATE_LIMITED","message":"Slow down"}}',
    error: { code: 'RATE_LIMITED', message: 'Slow down' },
  },
  { status: 502, body: '<html>', error: { message: 'Community AI request failed (502).' } },
])('a response with status $status becomes an error with a message', async ({ status, body, error }) => {
  respondWith(new Response(body, { status }));
  expect(await readReply()).toMatchObject({ text: '', error });
});

function respondWith(reply: Response) {
  vi.stubGlobal('fetch', async () => reply);
}

/**
 * Catches the failure instead of passing it on, so that a case can check the text that came before
 * it, too.
 */
async function readReply() {
  const events: AIReplyEvent[] = [];
  let error: unknown = null;
  try {
    for await (const event of streamAIReply('d1', { client_request_id: 'r1', mode: 'summary' })) events.push(event);
  } catch (failure) {
    error = failure;
  }
  // An error event counts as "!", which shows that it was yielded before the generator threw.
  const textOf = (event: AIReplyEvent) => (event.type === 'content' ? event.delta : event.type === 'error' ? '!' : '');
  return { text: events.map(textOf).join(''), error };
}
