import { expect, test } from 'vitest';
import type { Conversation } from '../../foundation/records/conversation';
import { listRecentConversations } from './recentConversations';

const conversation = (id: string, updatedAt: string, more: Partial<Conversation> = {}) =>
  ({ id, updatedAt, projectId: null, notebookId: null, archived: false, pinned: false, ...more }) as Conversation;

test('omits conversations that belong elsewhere, sorts by the latest change and separates pinned ones', () => {
  const { pinned, recent } = listRecentConversations([
    conversation('old', '2026-01-01T00:00:00.000Z'),
    conversation('undated', ''),
    conversation('new', '2026-01-03T00:00:00.000+09:00'),
    conversation('newest', '2026-01-02T18:00:00.000Z'),
    conversation('pinned', '2026-01-01T00:00:00.000Z', { pinned: true }),
    conversation('archived', '2026-01-04T00:00:00.000Z', { archived: true, pinned: true }),
    conversation('anonymous', '2026-01-04T00:00:00.000Z', { ephemeral: true }),
    conversation('of a project', '2026-01-04T00:00:00.000Z', { projectId: 'p' }),
    conversation('of a notebook', '2026-01-04T00:00:00.000Z', { notebookId: 'n' }),
  ]);
  expect(pinned.map(({ id }) => id)).toEqual(['pinned']);
  expect(recent.map(({ id }) => id)).toEqual(['newest', 'new', 'old', 'undated']);
});

test.each([
  { only: 'one of a project', more: { projectId: 'p' }, hasAny: true },
  { only: 'an archived one', more: { archived: true }, hasAny: false },
])('with only $only, the list of all conversations has entries: $hasAny', ({ more, hasAny }) => {
  expect(listRecentConversations([conversation('c', '', more)])).toEqual({ pinned: [], recent: [], hasAny });
});
