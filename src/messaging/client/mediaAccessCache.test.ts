import { beforeEach, expect, test, vi } from 'vitest';
import type { ImMediaAccess } from '../wire/media';
import { IM_MEDIA_ACCESS_POLICY, ImMediaAccessCache, type ImMediaAccessRequest } from './mediaAccessCache';

const NOW = Date.parse('2026-03-01T09:00:00Z');
const scope = { accountScope: 'cloud|ann', accountId: 'ann', sessionId: 's1', installationId: 'i1' };
const photo = (mediaId: string): ImMediaAccessRequest => ({ mediaId, variant: 'preview' });
const grant = ({ mediaId, variant }: ImMediaAccessRequest, lifeMs = 3_600_000): ImMediaAccess => ({
  media_id: mediaId,
  variant,
  url: `https://media/${mediaId}`,
  expires_at: new Date(NOW + lifeMs).toISOString(),
});

let cache: ImMediaAccessCache;
const ask = vi.fn(async (requests: ImMediaAccessRequest[]) => requests.map((request) => grant(request)));
const resolve = (ids: string[], conversationId = 'c1', options = {}) =>
  cache.resolve(scope, conversationId, ids.map(photo), ask, options);

beforeEach(() => {
  cache = new ImMediaAccessCache(IM_MEDIA_ACCESS_POLICY, () => NOW);
  ask.mockClear();
});

test('requests for the same image are shared and cached within a conversation, until it is invalidated', async () => {
  const [first, second] = await Promise.all([resolve(['a', 'b', 'a']), resolve(['b'])]);
  expect([[...first.keys()], second.get('b|preview')?.url]).toEqual([['a|preview', 'b|preview'], 'https://media/b']);
  await resolve(['b', 'a']);
  expect(ask).toHaveBeenCalledTimes(1);
  await resolve(['a'], 'c2');
  expect(ask).toHaveBeenCalledTimes(2);
  cache.invalidate(scope, 'c1', ['a']);
  await resolve(['a', 'b']);
  expect(ask).toHaveBeenLastCalledWith([photo('a')]);
});

test('a URL that is about to expire is requested again', async () => {
  ask.mockImplementationOnce(async (requests) => requests.map((request) => grant(request, 20_000)));
  await resolve(['a']);
  await resolve(['a']);
  expect(ask).toHaveBeenCalledTimes(2);
});

test.each([
  { reply: 'one image too many', grants: [photo('a'), photo('b'), photo('c')] },
  { reply: 'a different image', grants: [photo('a'), photo('c')] },
  { reply: 'the same image twice', grants: [photo('a'), photo('a')] },
])('a response with $reply is rejected and not cached', async ({ grants }) => {
  ask.mockImplementationOnce(async () => grants.map((request) => grant(request)));
  await expect(resolve(['a', 'b'])).rejects.toMatchObject({ code: 'IM_MEDIA_ACCESS_RESPONSE_INVALID' });
  await resolve(['a']);
  expect(ask).toHaveBeenCalledTimes(2);
});

test('too many images at once are rejected, and later requests succeed', async () => {
  const ids = (count: number, name: string) => Array.from({ length: count }, (_, index) => `${name}${index}`);
  await expect(resolve(ids(51, 'a'))).rejects.toMatchObject({ code: 'IM_MEDIA_ACCESS_BATCH_TOO_LARGE' });
  const full = [resolve(ids(50, 'a')), resolve(ids(50, 'b'))];
  await expect(resolve(['c'])).rejects.toMatchObject({ code: 'IM_MEDIA_ACCESS_BUSY' });
  await Promise.all(full);
  expect((await resolve(['c'])).size).toBe(1);
});

test('callers stop waiting at once when they cancel, or when the cache is cleared', async () => {
  const canceling = new AbortController();
  const waits = [resolve(['a'], 'c1', { signal: canceling.signal }), resolve(['a'])];
  const ends = Promise.allSettled(waits);
  canceling.abort(new Error('Left the page'));
  cache.clear();
  expect(await ends).toMatchObject([
    { reason: { message: 'Left the page' } },
    { reason: { code: 'IM_MEDIA_ACCESS_INVALIDATED' } },
  ]);
  await resolve(['a']);
  expect(ask).toHaveBeenCalledTimes(2);
});
