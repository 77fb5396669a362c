/*
 * Runs whole turns through the provider against a simulated server and checks both the requests it
 * sends and the events it yields. `installServer` replaces `fetch`, answers by route and records
 * the bodies. `collectEvents` then drains the generator. Failures are expected as `error` events
 * and not as exceptions, whether they happen before the stream opens or while it is read.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { tokenOf } from '../../../foundation/account/accountPeers.testing';
import { apiClient } from '../../../foundation/api/apiClient';
import type { CloudRoutingMetadata, CompletionRequest } from '../../../foundation/records/llmProvider';
import { collectEvents } from '../collectEvents.testing';
import { CloudChatProvider } from './cloudChatProvider';

/**
 * One instance serves all tests, since the provider keeps nothing between turns.
 */
const provider = new CloudChatProvider();

/**
 * The spaces around `Hi` matter: the prompt is trimmed only to test whether it is empty, and is
 * sent unchanged.
 */
const cloud: CloudRoutingMetadata = {
  conversationId: 'c1',
  projectId: 'p1',
  userMessageId: 'u1',
  assistantMessageId: 'a1',
  serverModelId: 'gpt-5.6-luna',
  nativeWebSearch: true,
  userPrompt: ' Hi ',
  attachments: [
    { type: 'image', name: 'a.png', mimeType: 'image/png', sizeBytes: 3, sourceUrl: 'data:image/png;base64,QUJD' },
  ],
  contextMessages: [
    { id: 'm1', role: 'user', content: 'Before', modelId: null, createdAt: '2026-01-01T00:00:00.000Z' },
  ],
  replyFocus: { quotedText: 'this' },
  artifactsEnabled: true,
};
/**
 * `modelId` differs from `serverModelId` on purpose of the check below: the body must name the
 * latter.
 */
const request: CompletionRequest = { modelId: 'cloud-gpt-5.6-luna', messages: [], webSearchEnabled: true, cloud };

const CONVERSATION = 'POST /v1/conversations';
const COMPLETION = 'POST /v1/chat/completions';
const ok = (data: unknown) => () => Response.json({ success: true, data });
const fail = (status: number, code: string, message?: string) => () =>
  Response.json({ success: false, error: { code, message } }, { status });
/**
 * Ends at once without any reply event. That is enough for tests that look only at the requests.
 */
const stream = () => new Response('data: [DONE]\n\n', { headers: { 'Content-Type': 'text/event-stream' } });

/** Simulates the server. Returns the body of the last request to each route. */
function installServer(answers: Record<string, (() => Response) | undefined> = {}) {
  // `answers` comes last, so it replaces the defaults. A route that is explicitly `undefined`
  // loses its default answer too, which is how a test simulates a lost connection.
  const routes: typeof answers = {
    [CONVERSATION]: ok({ project_id: 'p1' }),
    [COMPLETION]: stream,
    ...answers,
  };
  const sent: Record<string, unknown> = {};
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const route = `${init.method} ${new URL(url).pathname}`;
    // Recorded before the answer is chosen, so failed requests are included. Each request must
    // have a JSON body, otherwise parsing throws here.
    sent[route] = JSON.parse(String(init.body));
    const answer = routes[route];
    // `fetch` also rejects with a `TypeError` when the network fails.
    if (!answer) throw new TypeError('Failed to fetch');
    return answer();
  });
  return sent;
}

beforeEach(() => {
  // Signs in anew before each test, because some tests below clear the token or switch accounts.
  apiClient.setAccessToken(tokenOf('ann'));
  vi.spyOn(console, 'error').mockImplementation(() => {});
});

describe('a turn', () => {
  test('creates the conversation in its project, then sends the question with its ids', async () => {
    // The server reports no project although the turn belongs to `p1`, so a PATCH must follow the
    // creation.
    const sent = installServer({ [CONVERSATION]: ok({ project_id: null }), 'PATCH /v1/conversations/c1': ok({}) });
    await collectEvents(provider.streamCompletion(request));
    expect(sent[CONVERSATION]).toMatchObject({ id: 'c1', title: 'New Chat', project_id: 'p1' });
    expect(sent['PATCH /v1/conversations/c1']).toEqual({ project_id: 'p1' });
    // Compares the whole body, so an unexpected field fails the test. `reasoning_effort` must be
    // absent here because the request sets none.
    expect(sent[COMPLETION]).toEqual({
      conversation_id: 'c1',
      prompt: ' Hi ',
      attachments: [{ type: 'image', name: 'a.png', mime_type: 'image/png', data_url: 'data:image/png;base64,QUJD' }],
      model: 'gpt-5.6-luna',
      source_device_id: null,
      user_message_id: 'u1',
      assistant_message_id: 'a1',
      artifacts: true,
      response_mode: 'interactive',
      web_search: true,
      context_messages: [
        { id: 'm1', role: 'user', content: 'Before', model: null, created_at: '2026-01-01T00:00:00.000Z' },
      ],
      reply_focus: { quoted_text: 'this' },
    });
  });

  test('of an anonymous conversation stores nothing on the server', async () => {
    const sent = installServer();
    await collectEvents(
      provider.streamCompletion({ ...request, reasoningEffort: 'off', cloud: { ...cloud, incognito: true } }),
    );
    // No conversation is created for an anonymous turn, so the completion is the only request.
    expect(Object.keys(sent)).toEqual([COMPLETION]);
    const body = sent[COMPLETION] as object;
    expect(body).toMatchObject({ incognito: true, reasoning_effort: 'off', context_messages: [{ id: 'm1' }] });
    // With a single pattern in the list, the negation means that no key matches it. The context
    // messages are still sent, as checked above.
    expect(Object.keys(body)).not.toEqual(
      expect.arrayContaining([expect.stringMatching(/message_id|artifacts|reply_focus/)]),
    );
  });
});

describe('a turn that cannot start gives the reason', () => {
  // 30,000,000 bytes is over 22 MiB, which is 23,068,672. The declared size alone fails the check,
  // so `blob:x` is never fetched.
  const image = {
    type: 'image' as const,
    name: 'a',
    mimeType: 'image/png',
    sizeBytes: 30_000_000,
    sourceUrl: 'blob:x',
  };
  // A row changes either the routing data or the server's answers. The empty stream needs neither,
  // because the default answer contains only `[DONE]`. The 502 has a body that isn't JSON, so the
  // message falls back to the status. The last row succeeds with status 200 but isn't an event
  // stream, which counts as a failure as well.
  test.each([
    {
      cause: 'nothing to send',
      change: { userPrompt: ' ', attachments: [] },
      message: 'Cannot send an empty message.',
      code: 'UNKNOWN',
    },
    {
      cause: 'a file over the limit',
      change: { attachments: [image] },
      message: /^Quorvanel Cloud attachments must be at most 22 MiB/,
      code: 'UNKNOWN',
    },
    {
      cause: 'an unreadable file',
      change: { attachments: [{ ...image, sizeBytes: 1, sourceUrl: 'file:x' }] },
      message: /^Unable to prepare the attached file/,
      code: 'UNKNOWN',
    },
    {
      cause: 'a refused conversation',
      answers: { [CONVERSATION]: fail(403, 'QUOTA', 'Too many chats') },
      message: 'Too many chats',
      code: 'UNKNOWN',
    },
    {
      cause: 'no network',
      answers: { [COMPLETION]: undefined },
      message: /^Unable to reach Quorvanel Cloud/,
      code: 'NETWORK',
    },
    {
      cause: 'a used-up quota',
      answers: { [COMPLETION]: fail(429, 'LIMIT', 'Come back tomorrow') },
      message: 'Come back tomorrow',
      code: 'RATE_LIMIT',
    },
    {
      cause: 'a server error',
      answers: { [COMPLETION]: () => new Response('<html>', { status: 502 }) },
      message: 'Quorvanel Cloud request failed (502).',
      code: 'NETWORK',
    },
    {
      cause: 'an empty stream',
      message: 'The stream was interrupted.',
      code: 'NETWORK',
    },
    {
      cause: 'a response without a stream',
      answers: { [COMPLETION]: ok({}) },
      message: 'Quorvanel Cloud request failed (200).',
      code: 'UNKNOWN',
    },
  ])('$cause', async ({ change, answers, message, code }) => {
    installServer(answers);
    const events = await collectEvents(provider.streamCompletion({ ...request, cloud: { ...cloud, ...change } }));
    // A string must match exactly, a pattern only in part.
    const text = typeof message === 'string' ? message : expect.stringMatching(message);
    // The error must be the only event, with no text before it.
    expect(events).toEqual([{ type: 'error', message: text, code }]);
  });

  test('no signed-in account', async () => {
    // Without a token the turn ends before its first request, so no server is installed.
    apiClient.clearTokens();
    expect(await collectEvents(provider.streamCompletion(request))).toEqual([
      expect.objectContaining({ type: 'error', code: 'AUTH' }),
    ]);
  });
});

/** Responds to a chat request with these events. */
const streamOf = (...events: object[]) => ({
  // Wraps each event in an `event` field, as one SSE frame. No `[DONE]` follows, so a reply ends
  // with its own `done` event or with the body.
  [COMPLETION]: () =>
    new Response(events.map((event) => `data: ${JSON.stringify({ event })}\n\n`).join(''), {
      headers: { 'Content-Type': 'text/event-stream' },
    }),
});

test('a reply with nothing but thoughts is an error', async () => {
  installServer(streamOf({ type: 'thinking', delta: 'Hm' }, { type: 'done' }));
  const events = await collectEvents(provider.streamCompletion(request));
  // Only the last event is checked, because the thoughts may be passed on before the error.
  expect(events.at(-1)).toMatchObject({ type: 'error', message: expect.stringMatching(/still thinking/) });
});

test('a turn is stopped when another account signs in while it runs', async () => {
  installServer(streamOf({ type: 'content', delta: 'one' }, { type: 'content', delta: 'two' }));
  const events = [];
  for await (const event of provider.streamCompletion(request)) {
    events.push(event);
    // The generator is paused at its `yield` here, so the account changes before the next frame is
    // handled. The identity check then throws, and `two` is never passed on although the response
    // already contains it.
    apiClient.setAccessToken(tokenOf('bea'));
  }
  expect(events).toEqual([
    { type: 'text_delta', text: 'one' },
    { type: 'error', message: 'Generation stopped.', code: 'ABORTED' },
  ]);
});
