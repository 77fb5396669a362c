/*
 * Checks model discovery against a replaced global fetch, so that nothing goes over the network.
 * The tests cover which models are kept and how they are named, what is requested from each
 * provider, and how failures are worded. The last table tests the hiding rule directly.
 */
import { describe, expect, test, vi } from 'vitest';
import { discoverModels } from './discoverModels';
import { shouldHideDiscoveredModel } from './shouldHideDiscoveredModel';

/**
 * Recognizable, so that the tests can find it in a header and notice if an error message still
 * contains it.
 */
const KEY = 'secret-key-1';

/**
 * Calls answer anew for each request, because the body of a Response can be read only once. The
 * returned stub lets a test look at the request.
 */
function installProvider(answer: () => Response | Promise<Response>) {
  const fetchStub = vi.fn<typeof fetch>(async () => answer());
  vi.stubGlobal('fetch', fetchStub);
  return fetchStub;
}

// The dated GPT would be named "GPT 5.9 (2026-01-31)", so it is the hiding rule that removes it,
// not the shared name. Both Gemini ids read as "Gemini 9 Pro", and the shorter one is kept. The
// "mini" in "gemini" isn't a whole word, so that model isn't fast. In "minicpm-v-9" the "-v" means
// vision, but in "deepseek-v9" a digit follows, so it is a version.
test('chat models have readable names and capabilities, and other versions of them are left out', async () => {
  const ids = [
    'gpt-5.9-2026-01-31',
    'gpt-5.9',
    'o4-mini',
    'text-embedding-3',
    'gemini-9-pro-preview',
    'gemini-9-pro',
    'minicpm-v-9',
    'deepseek-v9',
    '',
  ];
  installProvider(() => Response.json({ data: ids.map((id) => ({ id, owned_by: 'x' })) }));
  const result = await discoverModels({ provider: 'openai', apiKey: KEY, baseUrl: 'https://api.example/api/v3/' });
  expect(result.success && result.models).toEqual([
    { modelId: 'gpt-5.9', displayName: 'GPT 5.9', contextWindow: 0, capabilities: ['vision'] },
    { modelId: 'o4-mini', displayName: 'O4 Mini', contextWindow: 0, capabilities: ['reasoning', 'vision', 'fast'] },
    { modelId: 'gemini-9-pro', displayName: 'Gemini 9 Pro', contextWindow: 0, capabilities: ['vision'] },
    { modelId: 'minicpm-v-9', displayName: 'Minicpm V 9', contextWindow: 0, capabilities: ['vision'] },
    { modelId: 'deepseek-v9', displayName: 'Deepseek V9', contextWindow: 0, capabilities: ['chat'] },
  ]);
});

// The folders "video" and "code" must not add capabilities. A folder is shown only where a name
// occurs twice: for files just the last folder, such as "new", otherwise the whole path, such as
// "Pro/deepseek-ai". Claude Sonnet is found once here but shares its name with a built-in model of
// the provider.
test('models whose ids are paths are recognized by the last part', async () => {
  const found = {
    '/home/me/video/code/gemma-3-4b-it-Q4_K_M.gguf': 'Gemma 3 4b It Q4_K_M: chat',
    '/home/me/new/phi.gguf': 'Phi (new): chat',
    '/home/me/old/phi.gguf': 'Phi (old): chat',
    'openai/gpt-4o': 'GPT 4o: vision',
    'anthropic/claude-sonnet-4.6': 'Claude Sonnet 4.6 (anthropic): vision',
    'x-ai/grok-4.6': 'Grok 4.6: vision',
    'deepseek-ai/DeepSeek-V3': 'DeepSeek V3 (deepseek-ai): chat',
    'Pro/deepseek-ai/DeepSeek-V3': 'DeepSeek V3 (Pro/deepseek-ai): chat',
  };
  installProvider(() => Response.json({ data: Object.keys(found).map((id) => ({ id })) }));
  const { models } = await discoverModels({ provider: 'anthropic', apiKey: KEY, baseUrl: 'https://api.example' });
  expect(models.map(({ displayName, capabilities }) => `${displayName}: ${capabilities}`)).toEqual(
    Object.values(found),
  );
});

// Google's address ignores the given base URL. For the others, the slash at the end is dropped and
// the version already in the URL is kept.
test.each([
  ['mistral', 'https://api.example/api/v3/models', 'Authorization'],
  ['anthropic', 'https://api.example/api/v3/models', 'x-api-key'],
  ['google', 'https://generativelanguage.googleapis.com/v1beta/models?pageSize=1000', 'x-goog-api-key'],
])('the models of %s are requested from the right URL, with the key in a header', async (provider, url, header) => {
  // One answer serves both formats: only Google's models are read from "models", while the others
  // find an empty "data".
  const fetchStub = installProvider(() => Response.json({ models: [{ name: 'models/gemini-9' }], data: [] }));
  const { models } = await discoverModels({ provider, apiKey: KEY, baseUrl: 'https://api.example/api/v3/' });
  const [address, init] = fetchStub.mock.calls[0] ?? [];
  expect(address).toBe(url);
  // A partial match, because the Authorization header has "Bearer " before the key.
  expect(new Headers(init?.headers).get(header)).toContain(KEY);
  expect(models.map(({ modelId }) => modelId)).toEqual(provider === 'google' ? ['gemini-9'] : []);
});

describe('a failure is explained', () => {
  // The first case also checks that the key is cut out of the provider's message. The timeout is
  // simulated by its error name, so the test doesn't wait.
  test.each([
    [
      () => Response.json({ error: { message: `Bad ${KEY}` } }, { status: 401 }),
      'Invalid or expired API key (401): Bad …',
    ],
    [() => new Response('<html>', { status: 500, statusText: 'Oops' }), 'API request failed (500): Oops'],
    [() => new Response('<html>'), 'Failed to parse API response as JSON'],
    [() => Promise.reject(new TypeError('Failed to fetch')), 'Model discovery failed: Failed to fetch'],
    [
      () => Promise.reject(new DOMException('', 'TimeoutError')),
      'Request timeout (models API took longer than 5000ms)',
    ],
  ])('%#', async (answer, error) => {
    installProvider(answer);
    const result = await discoverModels({ provider: 'openai', apiKey: KEY, baseUrl: 'https://api.example' });
    expect(result).toEqual({ success: false, models: [], error });
  });
});

// The same id can be hidden for one provider and shown for another. The digits 0919 can be a month
// and day, but 1332 can't, as there is no month 13.
test.each([
  ['openai', 'gpt-4', true],
  ['openai', 'gpt-4-turbo', true],
  ['openai', 'gpt-4o', false],
  ['openai', 'gpt-4.1', false],
  ['mistral', 'gpt-4', false],
  ['openai', 'ft:gpt-5:me', true],
  ['qwen', 'qwen-max-0919', true],
  ['qwen', 'qwen-max-1332', false],
  ['google', 'gemini-9-image', true],
])('%s %s is hidden: %j', (provider, modelId, expected) => {
  expect(shouldHideDiscoveredModel(provider, modelId)).toBe(expected);
});
