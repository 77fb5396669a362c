/*
 * Tests the Tavily client against a stubbed `fetch`: what it sends, how it cleans up results, and
 * which error each kind of failure becomes.
 */
import { expect, test, vi } from 'vitest';
import { TavilySearchProvider } from './tavilySearchProvider';

const provider = new TavilySearchProvider('key');

function serve(status: number, body: unknown) {
  // Builds a new response for every call, because a body can be read only once and some tests send
  // two requests.
  const fetchMock = vi.fn(async (_url: string, _init: RequestInit) => Response.json(body, { status }));
  vi.stubGlobal('fetch', fetchMock);
  return fetchMock;
}

// The blank title is trimmed to nothing and replaced by the domain. The entry without a URL and
// the null are dropped.
test('a search asks for at most 20 results and drops those without a URL', async () => {
  const fetchMock = serve(200, {
    results: [{ url: 'https://www.example.com/a', title: ' ', content: ' text ' }, { title: 'nowhere' }, null],
  });
  const { sources } = await provider.search('tea', { maxResults: 50, searchDepth: 'basic' });
  expect(sources).toEqual([
    {
      url: 'https://www.example.com/a',
      domain: 'example.com',
      title: 'example.com',
      faviconUrl: null,
      snippet: 'text',
    },
  ]);
  expect(JSON.parse(String(fetchMock.mock.calls[0]?.[1].body))).toMatchObject({ query: 'tea', max_results: 20 });
});

// The null body makes reading `detail` throw, which leaves the bare status message. Passing an
// `Error` to `toThrow` compares the whole message, where a string would match a part.
test.each([
  [
    401,
    { detail: { error: 'no such key' } },
    'Tavily rejected the API key (check it in Settings → Web Search): no such key',
  ],
  [429, { detail: 'slow down' }, 'Tavily rate limit reached — try again shortly: slow down'],
  [500, null, 'Tavily API error (500)'],
])('status %d with %j becomes a readable error', async (status, body, message) => {
  serve(status, body);
  await expect(provider.search('tea', { maxResults: 1, searchDepth: 'basic' })).rejects.toThrow(new Error(message));
  await expect(provider.testConnection()).resolves.toBe(false);
});

test('a cancelled search fails with an AbortError, a broken connection with a network error', async () => {
  // Like the real `fetch`, rejects with the signal's reason if it is already aborted.
  vi.stubGlobal('fetch', async (_url: string, { signal }: RequestInit) => {
    signal?.throwIfAborted();
    throw new TypeError('offline');
  });
  const options = { maxResults: 1, searchDepth: 'basic' } as const;
  await expect(provider.search('tea', { ...options, signal: AbortSignal.abort() })).rejects.toMatchObject({
    name: 'AbortError',
  });
  await expect(provider.search('tea', options)).rejects.toThrow('Tavily network error: offline');
});
