import 'fake-indexeddb/auto';
import { expect, test } from 'vitest';
import { type ImGroupCreateCommand, parseImGroupCommand } from './imGroupCommand';
import { imGroupCommandStore } from './imGroupCommandStore';
import { type ImOutboxCommand, rebuildBlockedOutboxCommand } from './imOutboxCommand';
import { imOutboxStore } from './imOutboxStore';
import { createImTextContent, deterministicUuid, normalizeImGroupTitle } from './imText';

function message(scope: string, localId: string, more: Partial<ImOutboxCommand> = {}): ImOutboxCommand {
  return {
    id: `${scope}|${localId}`,
    scope,
    localId,
    clientMessageId: `client-${localId}`,
    idempotencyKey: `key-${localId}`,
    conversationId: 'c1',
    content: createImTextContent('Hello', 'p1'),
    replyToMessageId: null,
    replyTo: null,
    membershipRevision: null,
    blockedReason: null,
    createdAt: '2026-03-01T09:00:00.000Z',
    ...more,
  };
}

test('unsent messages are listed oldest first for each account, without unreadable ones', async () => {
  await imOutboxStore.put(message('ann', '2', { createdAt: '2026-03-01T10:00:00.000Z' }));
  await imOutboxStore.put(message('ann', '1'));
  await imOutboxStore.put(message('bob', '3'));
  await imOutboxStore.put({ ...message('ann', '4'), replyToMessageId: 5 as never });
  const ids = async () => (await imOutboxStore.list('ann')).map(({ localId }) => localId);
  expect(await ids()).toEqual(['1', '2']);
  await expect(imOutboxStore.put(message('ann', '1'))).rejects.toThrow();

  let isCurrent = 3;
  const cleanup = imOutboxStore.removeConversations('ann', ['c1'], () => isCurrent-- > 0);
  await expect(cleanup).rejects.toMatchObject({ name: 'ImOutboxScopeChangedError' });
  expect(await ids()).toEqual(['1', '2']);
  await imOutboxStore.removeConversations('ann', ['c1'], () => true);
  expect([await ids(), (await imOutboxStore.list('bob')).length]).toEqual([[], 1]);
});

test('a message that is blocked by changes in its Group is sent again only under a new identity', async () => {
  const sent = message('cat', '1', { membershipRevision: '7' });
  await imOutboxStore.put(sent);
  const blocked = await imOutboxStore.markBlocked(sent.id, 'membership_revision');
  const fresh = { localId: '2', clientMessageId: 'b', idempotencyKey: 'c', membershipRevision: '8', createdAt: 'now' };
  const rebuilt = rebuildBlockedOutboxCommand(blocked, fresh);
  const reused = { ...rebuilt, idempotencyKey: sent.idempotencyKey };
  await expect(imOutboxStore.replaceBlocked(sent.id, reused)).rejects.toThrow('fresh identity');
  expect(await imOutboxStore.list('cat')).toEqual([blocked]);
  await imOutboxStore.replaceBlocked(sent.id, rebuilt);
  expect(await imOutboxStore.list('cat')).toEqual([rebuilt]);
});

test('repeating a command finds the stored one, and never changes the people that it means', async () => {
  const wish: ImGroupCreateCommand = {
    id: 'g1',
    scope: 'ann',
    kind: 'create',
    idempotencyKey: 'first',
    createdAt: 'now',
    title: 'Bakers',
    memberHandles: ['noor'],
  };
  await imGroupCommandStore.ensure(wish);
  expect(await imGroupCommandStore.ensure({ ...wish, idempotencyKey: 'second' })).toEqual(wish);
  await expect(imGroupCommandStore.freezeCreateActorRefs('g1', [])).rejects.toThrow('do not match');
  await imGroupCommandStore.freezeCreateActorRefs('g1', ['a1']);
  expect(await imGroupCommandStore.freezeCreateActorRefs('g1', ['a2'])).toMatchObject({ memberActorRefs: ['a1'] });
  await imGroupCommandStore.removeConversations('ann', ['c1']);
  expect(await imGroupCommandStore.list('ann')).toHaveLength(1);
  expect(parseImGroupCommand({ ...wish, memberHandles: Array(256).fill('x') })).toBeNull();
});

test('the same text always gives the same id, and unusable Group titles are refused', async () => {
  expect(await deterministicUuid('abc')).toBe('ba7816bf-8f01-8fea-8141-40de5dae2223');
  const titles = [' Bakers ', 'a\tb', '\u200D \u200D', '👨‍👩‍👧', 'x'.repeat(129)];
  expect(titles.map(normalizeImGroupTitle)).toEqual(['Bakers', null, null, '👨‍👩‍👧', null]);
});
