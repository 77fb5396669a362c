/*
 * Runs the app's real providers against a local server that imitates each service under its own
 * path. The first group repeats the same tests for every service: chat, key check, tools and
 * errors. The second feeds unusual replies to a single provider, and the last two tests check that
 * a rejected request is repeated without the rejected field. A test queues answers with reply or
 * answer, and a request with nothing queued gets the text "Hello.".
 */
import { afterAll, beforeEach, describe, expect, test } from 'vitest';
import type { CompletionRequest, ToolHandler } from '../../foundation/records/llmProvider';
import type { StreamEvent } from '../../foundation/records/streamEvent';
import { MODEL_CATALOG } from '../models/modelCatalog';
import { collectEvents } from './collectEvents.testing';
import { PROVIDER_DEFAULT_BASE_URLS } from './providerBaseUrls';
import { createProvider } from './providerFactory';
import { startProviderServer, text, think, toolCall, usage } from './providerServer.testing';
import { PROVIDER_SERVICES, type ServiceId } from './providerServices.testing';

/**
 * One server is shared by all tests in the file. It has to be running before they are defined,
 * because the second group asks for its URL at once.
 */
const server = await startProviderServer();
afterAll(() => server.close());
// Empties the array in place, so that each test sees only its own requests.
beforeEach(() => server.requests.splice(0));

const SERVICES = Object.keys(PROVIDER_SERVICES) as ServiceId[];
/** A built-in model of each provider. */
const MODEL_IDS = Object.fromEntries(
  MODEL_CATALOG.filter((it) => it.source === 'api-key').map(({ provider, id }) => [provider, id]),
);

function providerOf(service: ServiceId, baseUrl = server.urlOf(service)) {
  // A service without a built-in model gets a custom one, so that there is a model to ask for.
  const customModels = MODEL_IDS[service] ? [] : [{ modelId: 'own-model', displayName: '', supportsThinking: false }];
  const provider = createProvider({ provider: service, apiKey: 'secret-key', baseUrl, customModels });
  // Fails here with the name of the service, and narrows the type for the callers.
  if (!provider) throw new Error(`No provider ${service}`);
  return provider;
}

/**
 * These helpers join what one kind of event carries, so an empty string means that there was none.
 */
const textOf = (events: StreamEvent[]) => events.map((it) => (it.type === 'text_delta' ? it.text : '')).join('');
const thoughtsOf = (events: StreamEvent[]) =>
  events.map((it) => (it.type === 'thinking_delta' ? it.text : '')).join('');
const errorOf = (events: StreamEvent[]) => events.map((it) => (it.type === 'error' ? it.message : '')).join('');

describe.each(SERVICES)('%s', (service) => {
  // Where the catalogue has several models for a provider, this is the last of them, because later
  // entries replace earlier ones in MODEL_IDS.
  const modelId = MODEL_IDS[service] ?? 'own-model';
  const turn: CompletionRequest = { modelId, systemPrompt: 'Be brief', messages: [{ role: 'user', content: 'Hi' }] };

  test('accepts the key and all kinds of chat requests', async () => {
    expect(await providerOf(service).findKeyProblem()).toBeNull();
    // The key check must take exactly one request, and a POST, so fetching a list of models
    // wouldn't pass.
    expect(server.requests.map(({ method }) => method)).toEqual(['POST']);

    const side = { maxTokens: 24, temperature: 0.1, reasoningEffort: 'off' as const };
    // The variants leave thinking unset, turn it on, turn it off, and combine a small token limit
    // with a low temperature and no effort.
    for (const more of [{}, { thinkingEnabled: true }, { thinkingEnabled: false }, side]) {
      const events = await collectEvents(providerOf(service).streamCompletion({ ...turn, ...more }));
      // Comparing both at once makes a failed test show the error message, not just missing text.
      expect([errorOf(events), textOf(events)]).toEqual(['', 'Hello.']);
    }
  });

  // DeepSeek's own table turns this id into "deepseek-v4-flash". For a custom model the id must
  // reach the server as it was written.
  test("tests the key with the user's own model, even if it is called like an older one of the provider", async () => {
    const ownModel = { modelId: 'deepseek-r1', displayName: '', supportsThinking: false };
    const config = { provider: service, apiKey: 'secret-key', baseUrl: server.urlOf(service) };
    expect(await createProvider({ ...config, customModels: [ownModel] })?.findKeyProblem()).toBeNull();
    expect(server.requests.map(({ body }) => body.model)).toEqual(['deepseek-r1']);
  });

  test('accepts the results of tools', async () => {
    // biome-ignore lint/correctness/useYield: it shows nothing.
    const tellTime: ToolHandler = async function* () {
      return 'noon';
    };
    const readsThoughts = PROVIDER_SERVICES[service].readsThoughts === true;
    // Only the first reply is queued. The request that brings back the tool's result then gets the
    // default text, which shows that the server accepted it.
    server.reply(...(readsThoughts ? [think('Hm')] : []), toolCall('clock', {}));
    const tool = { name: 'clock', description: 'Tells the time', parameters: { type: 'object' } };
    // The earlier reply comes without thoughts. With thinking and tools, this is the case for
    // which DeepSeekProvider adds an empty reasoning_content.
    const earlier = [
      { role: 'user' as const, content: 'Hello' },
      { role: 'assistant' as const, content: 'Hello!' },
    ];
    const later = { ...turn, messages: [...earlier, ...turn.messages], thinkingEnabled: true };
    const events = await collectEvents(providerOf(service).streamWithTools(later, [tool], tellTime));
    expect([errorOf(events), textOf(events)]).toEqual(['', 'Hello.']);
  });

  test('reports errors in a format that the app can read', async () => {
    const body = PROVIDER_SERVICES[service].describe('Too many cats');
    server.answer(400, body);
    expect(errorOf(await collectEvents(providerOf(service).streamCompletion(turn)))).toBe('Too many cats');
    // The same body with status 200: an error must be noticed by its content, not only by the
    // status.
    server.answer(200, body);
    expect(errorOf(await collectEvents(providerOf(service).streamCompletion(turn)))).toBe('Too many cats');
    // Two answers are queued, so if the check sends a second request, that one meets the error too
    // and not the default reply.
    server.answer(200, body);
    server.answer(400, body);
    expect(await providerOf(service).findKeyProblem()).toMatchObject({ reason: 'Too many cats' });
  });

  test('has the same path in the test services as in the app', () => {
    // The pathname of a URL without a path is "/", while the test services write it as an empty
    // string.
    expect(new URL(PROVIDER_DEFAULT_BASE_URLS[service]).pathname).toBe(PROVIDER_SERVICES[service].path || '/');
  });
});

describe('an unusual reply', () => {
  // One provider stands for the chat format with choices and deltas. It keeps no state that these
  // cases rely on between requests.
  const provider = providerOf('siliconflow');
  const question = { modelId: 'm', messages: [{ role: 'user' as const, content: 'Hi' }] };
  const ask = () => collectEvents(provider.streamCompletion(question));
  // Wraps fields as one streamed piece of a message.
  const part = (fields: object) => ({ choices: [{ delta: fields }] });

  // A case gives either a whole answer or streamed steps, and expects "Hi there" without thoughts
  // unless it says otherwise. The tagged text is sent one character at a time, so the tags are
  // split between events, and "</thin k>" must not pass for the closing one. A beginning such as
  // "<th" must still come out when the stream ends. Where the second piece of thoughts repeats the
  // first, only ", yes" is new.
  test.each([
    {
      rule: 'that is not streamed is read completely',
      answer: { choices: [{ message: { content: 'Hi there', reasoning_content: 'Hm' }, finish_reason: 'stop' }] },
      thoughts: 'Hm',
    },
    {
      rule: 'without a space after `data:` is read',
      steps: ['data:{"choices":[{"delta":{"content":"Hi there"}}]}\n\n'],
    },
    { rule: 'with a refusal is shown', steps: [part({ refusal: 'Hi ' }), part({ refusal: 'there' })] },
    {
      rule: 'in several parts is split into thoughts and text',
      steps: [
        part({ content: [{ type: 'thinking', thinking: [{ type: 'text', text: 'Hm' }] }] }),
        part({ content: [{ type: 'text', text: 'Hi there' }] }),
      ],
      thoughts: 'Hm',
    },
    {
      rule: 'with thoughts between tags is split into thoughts and text',
      steps: [...'<think>Hm < 5</thin k></think>\n\nHi there'].map(text),
      thoughts: 'Hm < 5</thin k>',
    },
    {
      rule: 'with another field for thoughts is read',
      steps: [part({ reasoning: 'Hm' }), text('Hi there')],
      thoughts: 'Hm',
    },
    { rule: 'that mentions such a tag keeps it', steps: [text('Hi <think>')], said: 'Hi <think>' },
    { rule: 'that begins like such a tag keeps it', steps: [text('<th')], said: '<th' },
    {
      rule: 'that repeats its thoughts shows them once',
      steps: [
        part({ reasoning_details: [{ text: 'Hm' }] }),
        part({ reasoning_details: [{ text: 'Hm, yes' }] }),
        text('Hi there'),
      ],
      thoughts: 'Hm, yes',
    },
  ])('$rule', async ({ answer, steps = [], thoughts = '', said = 'Hi there' }) => {
    if (answer) server.answer(200, answer);
    else server.reply(...steps);
    const events = await ask();
    expect([errorOf(events), thoughtsOf(events), textOf(events)]).toEqual(['', thoughts, said]);
  });

  // Each of these must end in an error that says something useful, not in silence. Text of just a
  // line break counts as no answer, and a finish reason such as content_filter appears in the
  // message.
  test.each([
    {
      rule: 'a web page',
      answer: '<!doctype html><title>Welcome',
      error: /not the answer of a model: <!doctype html>/,
    },
    { rule: 'empty', answer: '', error: /no answer that could be understood/ },
    { rule: 'an empty line', steps: [text('\n'), usage(1, 1)], error: /no answer that could be understood/ },
    { rule: 'events of another protocol', steps: [{ kind: 'word', word: 'Hi' }], error: /no answer that could/ },
    {
      rule: 'an end before any text',
      steps: [{ choices: [{ delta: {}, finish_reason: 'content_filter' }] }, usage(1, 0)],
      error: /\(content_filter\)/,
    },
    { rule: 'an error event', steps: [{ type: 'error', message: 'Overloaded' }], error: /^Overloaded$/ },
  ])('that is $rule ends in an error', async ({ answer, steps = [], error }) => {
    // Compared with undefined, because an empty string is one of the answers to test.
    if (answer === undefined) server.reply(...steps);
    else server.answer(200, answer);
    expect(errorOf(await ask())).toMatch(error);
  });

  // Both calls have index 0 and differ only in their ids. If calls were told apart by index alone,
  // the second would be merged into the first.
  test('with several tool calls under one index runs each of them', async () => {
    const call = (id: string, name: string) =>
      part({ tool_calls: [{ index: 0, id, function: { name, arguments: '{}' } }] });
    server.reply(call('a', 'clock'), call('b', 'map'));
    const called: string[] = [];
    // biome-ignore lint/correctness/useYield: it shows nothing.
    const note: ToolHandler = async function* ({ name }) {
      called.push(name);
      return 'done';
    };
    await collectEvents(provider.streamWithTools(question, [], note));
    // The order matters too: the tools run in the order of the calls.
    expect(called).toEqual(['clock', 'map']);
  });
});

// Only the first request is refused. The second falls through to the default reply, so the user
// sees an answer and no error.
test('OpenAI is asked again without thoughts if the account may not read them', async () => {
  const message = 'Your organization must be verified to generate reasoning summaries.';
  server.answer(400, { error: { message, param: 'reasoning.summary', code: 'unsupported_value' } });
  // The base URL has no version, which every request must add.
  const provider = providerOf('openai', server.urlOf('openai').replace(/\/v1$/, ''));
  const request = { modelId: 'gpt-5.6-sol', messages: [{ role: 'user' as const, content: 'Hi' }] };
  expect(textOf(await collectEvents(provider.streamCompletion({ ...request, reasoningEffort: 'high' })))).toBe(
    'Hello.',
  );
  // The repeated request drops the summary but keeps the effort, and both requests have the
  // version in their path.
  expect(server.requests.map(({ path, body }) => [path, body.reasoning])).toEqual([
    ['/as-openai/v1/responses', { effort: 'high', summary: 'auto' }],
    ['/as-openai/v1/responses', { effort: 'high' }],
  ]);
});

// The search stays switched on in the request. What must go is the include field that the server
// named in its error.
test('xAI is asked again without the list of sources if it rejects that field', async () => {
  server.answer(422, { error: 'include[0]: unknown variant `web_search_call.action.sources`' });
  const request = { modelId: 'grok-4.6', messages: [{ role: 'user' as const, content: 'Hi' }], webSearchEnabled: true };
  expect(textOf(await collectEvents(providerOf('xai').streamCompletion(request)))).toBe('Hello.');
  // Tests for the presence of the field, so sending an empty list the second time would fail.
  expect(server.requests.map(({ body }) => 'include' in body)).toEqual([true, false]);
});
