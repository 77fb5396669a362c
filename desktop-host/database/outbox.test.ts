/*
 * Checks that a row and its sync-log entry are stored in one transaction, and that the log keeps
 * no more than still has to be sent. The tests write through the outbox or append to the sync log
 * directly, then compare what `getUnsynced` and the repositories return. One test closes a profile
 * and opens the same file again, so that migrations meet entries already in the log. The last test
 * covers calls that share one transaction.
 */
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { createTestFolder, openTestProfile } from './openTestProfile.testing';

test.each(['conversations', 'projects'] as const)(
  '%s are stored together with their sync-log entry, or not at all',
  (table) => {
    const { outbox, syncLog, ...repositories } = openTestProfile();
    const entry = (operation: 'INSERT' | 'UPDATE') => ({ table_name: `chat.${table}`, row_id: 'a', operation });
    const persist = (name: string, operation: 'INSERT' | 'UPDATE') => {
      const syncLog = entry(operation);
      if (table === 'projects') outbox.persistProject({ project: { id: 'a', name }, syncLog });
      else outbox.persistConversation({ conversation: { id: 'a', title: name }, syncLog });
    };
    persist('Garden', 'INSERT');
    persist('Roses', 'UPDATE');
    // The cast gets a value past the compiler that a database constraint rejects. The row is saved
    // before its entry is appended, so the failure has to undo a write that has already run: the
    // name stays 'Roses' and the log keeps two entries.
    expect(() => persist('Weeds', 'NONSENSE' as 'UPDATE')).toThrow('constraint');
    expect(repositories[table].list()).toMatchObject([table === 'projects' ? { name: 'Roses' } : { title: 'Roses' }]);
    expect(syncLog.getUnsynced(10).map(({ operation }) => operation)).toEqual(['INSERT', 'UPDATE']);
  },
);

test('only the latest state of a row is sent, and nothing of a deleted one', () => {
  const { outbox, syncLog } = openTestProfile();
  const queue = (row_id: string, operation: 'INSERT' | 'UPDATE' | 'DELETE', payload: string | null) =>
    syncLog.append({ table_name: 'chat.messages', row_id, operation, payload });
  queue('a', 'INSERT', 'first');
  queue('b', 'UPDATE', 'first');
  queue('c', 'INSERT', 'secret');
  // Queues 'second' for a and b, then 'third' for a and b, so the entries of the two rows
  // alternate.
  for (const payload of ['second', 'third']) for (const id of ['a', 'b']) queue(id, 'UPDATE', payload);
  queue('c', 'DELETE', null);
  // Runs before the project is queued, so it can't be the reason why only one entry of p is left
  // below.
  syncLog.compact();
  // Deleting a project is also an UPDATE, one that sets `deleted_at`. The outbox therefore has to
  // decide by that field and not by the operation.
  const deletion = { table_name: 'chat.projects', row_id: 'p', operation: 'UPDATE' as const };
  for (const deleted_at of [null, '2026']) {
    outbox.persistProject({ project: { id: 'p', name: 'Garden', deleted_at }, syncLog: deletion });
  }
  const left = syncLog.getUnsynced(10).map(({ row_id, operation, payload }) => [row_id, operation, payload]);
  // Row a keeps its INSERT and one UPDATE, both with the latest payload. The three updates of b
  // shrink to one, and the INSERT of c disappears with its content.
  expect(left).toEqual([
    ['a', 'INSERT', 'third'],
    ['a', 'UPDATE', 'third'],
    ['b', 'UPDATE', 'third'],
    ['c', 'DELETE', null],
    ['p', 'UPDATE', null],
  ]);
});

test('messages of a conversation that is deleted just before they are sent stay here', () => {
  const { messageOutbox, outbox, syncLog } = openTestProfile();
  outbox.persistConversation({ conversation: { id: 'a' }, syncLog: null });
  const entry = { table_name: 'chat.messages', row_id: 'm', operation: 'INSERT' as const, payload: 'secret' };
  const create = { id: 'm', conversation_id: 'a', role: 'user', content: 'secret' } as const;
  messageOutbox.persistCreate({ create, duplicateUpdate: [], syncLog: entry });
  // The ids are read before the deletion, like those of a sender that is about to send.
  const ids = syncLog.getUnsynced(10).map(({ id }) => id);
  expect(ids).toHaveLength(1);
  outbox.deleteConversation({ id: 'a', syncLog: null });
  // The deletion has no log entry of its own, yet the message's id must no longer be confirmed.
  expect(syncLog.markSent(ids, '2026')).toEqual([]);
});

test('nothing is sent of what was deleted with an earlier release', () => {
  const path = join(createTestFolder(), 'quorvanel.db');
  const { service, syncLog: old } = openTestProfile(path);
  // A null row stays null here instead of becoming the JSON text `null`.
  const queue = (table: string, row_id: string, operation: 'INSERT' | 'UPDATE' | 'DELETE', row: object | null) =>
    old.append({ table_name: `chat.${table}`, row_id, operation, payload: row && JSON.stringify(row) });
  const chat = { title: 'secret', system_prompt: 'secret', field_versions: { title: '1', deleted_at: '2' } };
  const project = { name: 'secret', description: 'secret', instructions: 'secret' };
  // These entries go through `append`, even for deletions, because `appendDeletion` would take the
  // earlier contents out of the log at once.
  queue('conversations', 'a', 'INSERT', chat);
  queue('conversations', 'a', 'UPDATE', { ...chat, deleted_at: '2' });
  queue('projects', 'p', 'INSERT', project);
  queue('projects', 'p', 'UPDATE', { ...project, deleted_at: '2' });
  queue('messages', 'm', 'INSERT', { content: 'secret' });
  queue('messages', 'm', 'DELETE', null);
  queue('conversations', 'b', 'INSERT', { title: 'Garden' });
  queue('conversations', 'b', 'UPDATE', { title: 'Roses' });
  // This payload can't be parsed. The migration must neither fail on it nor drop it, so n is
  // expected below.
  old.append({ table_name: 'chat.messages', row_id: 'n', operation: 'INSERT', payload: '{unreadable' });
  // Forgets the migrations from 19 on, so that opening the file again applies them to the queued
  // entries.
  service.getDb().exec('DELETE FROM schema_migrations WHERE version >= 19');
  service.close();

  const { syncLog } = openTestProfile(path);
  const left = syncLog.getUnsynced(20);
  // Nine entries become six: a, p and m keep one each, while b isn't deleted and keeps both.
  expect(left.map(({ row_id }) => row_id)).toEqual(['a', 'p', 'm', 'b', 'b', 'n']);
  expect(JSON.stringify(left)).not.toContain('secret');
  // The entry left for a must still say when the row was deleted, so `deleted_at` and its version
  // outlive the texts.
  expect(JSON.parse(left[0]?.payload ?? '')).toMatchObject({ deleted_at: '2', field_versions: { deleted_at: '2' } });
});

test('storing a deleted conversation restores it', () => {
  const { conversations, outbox } = openTestProfile();
  outbox.persistConversation({ conversation: { id: 'a', title: 'Garden' }, syncLog: null });
  outbox.deleteConversation({ id: 'a', syncLog: null });
  expect(conversations.list()).toEqual([]);
  outbox.persistConversation({ conversation: { id: 'a', title: 'Garden' }, syncLog: null });
  expect(conversations.list()).toMatchObject([{ title: 'Garden' }]);
});

test('of several calls in one transaction, only a failed one is undone, unless SQLite has undone all', () => {
  const { conversations, db, outbox } = openTestProfile();
  // Returns a function, so that nothing is created until `callTogether` reaches it.
  const create = (id: string) => () => {
    conversations.create({ id });
    return { success: true as const, data: id };
  };
  const fail = (end: string) => () => {
    db.exec(end);
    return { success: false as const, error: 'disk full' };
  };
  expect(outbox.callTogether([create('a'), fail(''), create('b')])).toMatchObject([{}, { error: 'disk full' }, {}]);
  // `ROLLBACK` ends the shared transaction inside the second call. `callTogether` then throws that
  // call's error and never gets to d.
  expect(() => outbox.callTogether([create('c'), fail('ROLLBACK'), create('d')])).toThrow('disk full');
  // The first batch was committed with a and b. In the second, c was created but went with the
  // rollback.
  expect(['a', 'b', 'c', 'd'].filter((id) => conversations.getById(id))).toEqual(['a', 'b']);
});
