import { describe, expect, test, vi } from 'vitest';
import type { CompletionRequest, LLMProvider } from '../../foundation/records/llmProvider';
import { collectEvents } from './collectEvents.testing';
import { createProvider } from './providerFactory';

const pdf = {
  type: 'file' as const,
  url: 'data:application/octet-stream;base64,QUJD',
  fileName: 'a.pdf',
  mimeType: 'application/pdf' as const,
  sizeBytes: 3,
};

describe('the thinking settings are translated for the provider', () => {
  test.each<[provider: string, modelId: string, Partial<CompletionRequest>, path: string, body: object]>([
    [
      'deepseek',
      'deepseek-v3.2',
      { reasoningEffort: 'medium' },
      '/chat/completions',
      { model: 'deepseek-v4-flash', thinking: { type: 'enabled' }, reasoning_effort: 'high' },
    ],
    [
      'deepseek',
      'deepseek-v4-pro',
      { reasoningEffort: 'off', thinkingEnabled: true },
      '/chat/completions',
      { thinking: { type: 'disabled' }, reasoning_effort: undefined },
    ],
    [
      'deepseek',
      'discovered-deepseek-deepseek-chat',
      { thinkingEnabled: true },
      '/chat/completions',
      { model: 'deepseek-chat', thinking: undefined },
    ],
    ['xai', 'grok-4.5', { thinkingEnabled: true }, '/chat/completions', { reasoning_effort: 'low' }],
    ['xai', 'grok-4.6', { reasoningEffort: 'max' }, '/chat/completions', { reasoning_effort: 'xhigh' }],
    [
      'xai',
      'grok-4',
      { webSearchEnabled: true },
      '/responses',
      {
        model: 'grok-4.6',
        reasoning: { effort: 'low' },
        tools: [{ type: 'web_search', enable_image_search: true }, { type: 'x_search' }],
      },
    ],
    [
      'openai',
      'gpt-5.6-sol',
      { reasoningEffort: 'minimal' },
      '/responses',
      { reasoning: { effort: 'low', summary: 'auto' }, tools: undefined },
    ],
    [
      'openai',
      'gpt-5.6-sol',
      { reasoningEffort: 'off', maxTokens: 9, temperature: 1 },
      '/chat/completions',
      { reasoning_effort: 'none', max_completion_tokens: 9, max_tokens: undefined, temperature: undefined },
    ],
    ['openai', 'gpt-6-astra', {}, '/responses', { reasoning: { effort: 'low', summary: 'auto' } }],
    [
      'openai',
      'gpt-5.4-mini',
      { webSearchEnabled: true },
      '/responses',
      { reasoning: undefined, tools: [{ type: 'web_search' }] },
    ],
    [
      'google',
      'gemini-3.5-flash-lite',
      { reasoningEffort: 'off' },
      '/chat/completions',
      { reasoning_effort: 'minimal' },
    ],
    [
      'google',
      'discovered-google-gemini-3.1-pro-preview',
      { reasoningEffort: 'off' },
      '/chat/completions',
      { reasoning_effort: 'low' },
    ],
    [
      'google',
      'gemini-2.5-flash',
      { reasoningEffort: 'off', temperature: 1 },
      '/chat/completions',
      { reasoning_effort: 'none', temperature: 1 },
    ],
    [
      'google',
      'gemini-3.7-flash',
      { reasoningEffort: 'max', temperature: 1 },
      '/chat/completions',
      { reasoning_effort: 'high', temperature: undefined },
    ],
    ['kimi', 'kimi-k2.5', { temperature: 0.1 }, '/chat/completions', { model: 'kimi-k3', temperature: 1 }],
  ])('%s %s with %j', async (provider, modelId, options, path, expected) => {
    const sent = await send(provider, { modelId, ...options });
    expect(sent.url.endsWith(path)).toBe(true);
    for (const [field, value] of Object.entries(expected)) expect(sent.body[field], field).toEqual(value);
  });
});

test.each([
  ['custom-openai-deepseek-r1', '/chat/completions'],
  ['gpt-5.6-sol', '/responses'],
])('with a custom base URL, %s uses %s', async (modelId, path) => {
  const { url } = await send('openai', { modelId, thinkingEnabled: true }, 'http://localhost:8080/v1');
  expect(url).toBe(`http://localhost:8080/v1${path}`);
});

test('OpenAI gets a PDF as a file, even with thinking switched off', async () => {
  const messages = [{ role: 'user' as const, content: [pdf, { type: 'text' as const, text: 'What is this?' }] }];
  const { url, body } = await send('openai', { modelId: 'gpt-5.6-sol', reasoningEffort: 'off', messages });
  expect(url).toMatch(/\/responses$/);
  expect(body.reasoning).toEqual({ effort: 'none' });
  expect(body.input).toEqual([
    {
      role: 'user',
      content: [
        { type: 'input_file', filename: 'a.pdf', file_data: 'data:application/pdf;base64,QUJD', detail: 'auto' },
        { type: 'input_text', text: 'What is this?' },
      ],
    },
  ]);
});

test('too many PDFs end the turn with a message that does not mention the cloud', async () => {
  const content = Array.from({ length: 11 }, () => pdf);
  const provider = providerOf('openai');
  const events = await collectEvents(
    provider.streamCompletion({ modelId: 'gpt-5.5', messages: [{ role: 'user', content }] }),
  );
  const message = 'Unable to prepare PDF attachment: This request supports at most 10 attachments';
  expect(events).toEqual([{ type: 'error', message, code: 'UNKNOWN' }]);
});

test.each([
  ['gpt-5.5', 'application/pdf', true],
  ['o3-mini', 'Application/PDF; v=1', true],
  ['gpt-image-2', 'application/pdf', false],
  ['gpt-5.5', 'image/png', false],
])('OpenAI %s reads %s: %j', (modelId, mimeType, expected) => {
  expect(providerOf('openai').supportsNativeFileInput?.(modelId, mimeType)).toBe(expected);
});

function providerOf(provider: string, baseUrl: string | null = null): LLMProvider {
  const created = createProvider({ provider, apiKey: 'key', baseUrl });
  if (!created) throw new Error(`No provider ${provider}`);
  return created;
}

async function send(provider: string, request: Partial<CompletionRequest> & { modelId: string }, baseUrl?: string) {
  const fetchStub = vi.fn<typeof fetch>(async () => new Response('data: [DONE]\n\n'));
  vi.stubGlobal('fetch', fetchStub);
  await collectEvents(
    providerOf(provider, baseUrl).streamCompletion({ messages: [{ role: 'user', content: 'Hi' }], ...request }),
  );
  const [url, init] = fetchStub.mock.calls[0] ?? [];
  return { url: String(url), body: JSON.parse(String(init?.body)) as Record<string, unknown> };
}
