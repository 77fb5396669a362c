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

test('whoever wants the same picture shares one request, within one conversation', async () => {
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

test('an address that is about to run out is asked for again', async () => {
  ask.mockImplementationOnce(async (requests) => requests.map((request) => grant(request, 20_000)));
  await resolve(['a']);
  await resolve(['a']);
  expect(ask).toHaveBeenCalledTimes(2);
});

test.each([
  { reply: 'one too many', grants: [photo('a'), photo('b'), photo('c')] },
  { reply: 'another picture', grants: [photo('a'), photo('c')] },
  { reply: 'the same picture twice', grants: [photo('a'), photo('a')] },
])('an answer with $reply is worth nothing', async ({ grants }) => {
  ask.mockImplementationOnce(async () => grants.map((request) => grant(request)));
  await expect(resolve(['a', 'b'])).rejects.toMatchObject({ code: 'IM_MEDIA_ACCESS_RESPONSE_INVALID' });
  await resolve(['a']);
  expect(ask).toHaveBeenCalledTimes(2);
});

test('too many at once are refused before anybody is asked, and leave room for others', async () => {
  const ids = (count: number, name: string) => Array.from({ length: count }, (_, index) => `${name}${index}`);
  await expect(resolve(ids(51, 'a'))).rejects.toMatchObject({ code: 'IM_MEDIA_ACCESS_BATCH_TOO_LARGE' });
  const full = [resolve(ids(50, 'a')), resolve(ids(50, 'b'))];
  await expect(resolve(['c'])).rejects.toMatchObject({ code: 'IM_MEDIA_ACCESS_BUSY' });
  await Promise.all(full);
  expect((await resolve(['c'])).size).toBe(1);
});

test('who waits hears at once that the access has gone, or that they gave up', async () => {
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
