/*
 * Measures how much time the app's providers need to turn a streamed reply into events, apart from
 * what the browser needs to deliver the stream. For each protocol, `fetch` is replaced by a
 * function that returns a generated reply, and the provider reads it to the end. The same reply is
 * then read without a provider, and the difference between the fastest runs is reported as the
 * app's own share.
 */
import { CloudChatProvider } from '../../src/chat/providers/cloud/cloudChatProvider';
import { OpenAICompatibleProvider } from '../../src/chat/providers/openAICompatibleProvider';
import { OpenAIProvider } from '../../src/chat/providers/openAIProvider';
import { apiClient } from '../../src/foundation/api/apiClient';
import type { CompletionRequest, LLMProvider } from '../../src/foundation/records/llmProvider';

const EVENTS = 10_000;
const ROUNDS = 20;

const request: CompletionRequest = {
  modelId: 'gpt-5.5',
  messages: [{ role: 'user', content: 'Hi' }],
  thinkingEnabled: true,
  cloud: { conversationId: 'c', projectId: null, serverModelId: 'm', userPrompt: 'Hi', incognito: true },
};

/**
 * Each provider comes with one event in the form its protocol uses. Every such event has to lead
 * to exactly one `text_delta`.
 */
const protocols: [name: string, provider: LLMProvider, event: object][] = [
  ['cloud', new CloudChatProvider(), { event: { type: 'content', delta: ' word' } }],
  [
    'chat completions',
    new OpenAICompatibleProvider({ id: 'p', displayName: 'P', baseUrl: 'https://p.example', apiKey: 'k' }),
    { id: 'chatcmpl-1', object: 'chat.completion.chunk', choices: [{ index: 0, delta: { content: ' word' } }] },
  ],
  [
    'Responses',
    new OpenAIProvider({ apiKey: 'k' }),
    { type: 'response.output_text.delta', item_id: 'm1', delta: ' word' },
  ],
];

export async function measureStreams(): Promise<[what: string, result: string][]> {
  // Has the form of a JWT: three parts joined by dots, with the claims as base64 in the middle.
  apiClient.setAccessToken(`x.${btoa('{"sub":"ann"}')}.x`);
  const report: [string, string][] = [];
  for (const [name, provider, event] of protocols) {
    const whole = await fastestTime(async () => {
      // Makes a new response for each call, because a body can be read only once.
      window.fetch = async () => reply(event);
      let count = 0;
      for await (const { type } of provider.streamCompletion(request)) if (type === 'text_delta') count++;
      // A provider that skips or merges events would look fast, so a wrong count ends the
      // measurement with an error.
      if (count !== EVENTS) throw new Error(`${name}: ${count} events`);
    });
    // Reads the same bytes without decoding or parsing them. What remains is the cost of the
    // stream itself, which `whole` contains as well.
    const bare = await fastestTime(async () => {
      const reader = reply(event).body?.getReader();
      while (!(await reader?.read())?.done);
    });
    report.push([
      `${name}, a reply of ${EVENTS} events`,
      `${(whole - bare).toFixed(1)} ms of our own, ${bare.toFixed(1)} ms of the browser's`,
    ]);
  }
  return report;
}

/** Returns a response in which each event arrives separately, as over a slow network. */
function reply(event: object): Response {
  // One server-sent event: a `data:` line, ended by a blank line. It is encoded once and the same
  // bytes are sent each time, so encoding adds nothing per event.
  const frame = new TextEncoder().encode(`data: ${JSON.stringify(event)}\n\n`);
  let sent = 0;
  const body = new ReadableStream<Uint8Array>({
    pull(controller) {
      // Compares before it counts: pulls 1 to 10,000 each deliver one event, and the next one
      // closes the stream.
      if (sent++ < EVENTS) controller.enqueue(frame);
      else controller.close();
    },
  });
  return new Response(body, { headers: { 'Content-Type': 'text/event-stream' } });
}

/** Returns the time of the fastest run, because other programs can only slow a run down. */
async function fastestTime(run: () => Promise<void>): Promise<number> {
  const times: number[] = [];
  // The runs follow one another and never overlap, so they don't compete for the same thread.
  for (let round = 0; round < ROUNDS; round++) {
    const startedAt = performance.now();
    await run();
    times.push(performance.now() - startedAt);
  }
  return Math.min(...times);
}

Object.assign(window, { measureStreams });
