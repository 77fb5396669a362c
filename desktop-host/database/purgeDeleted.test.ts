import { existsSync, readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';
import Database from 'better-sqlite3';
import { expect, test } from 'vitest';
import { createTestFolder, expectIndexInStep, openTestProfile } from './openTestProfile.testing';
import { purgeDeleted } from './purgeDeleted';

const DAY_MS = 24 * 3_600_000;

test('what was deleted leaves the disk 30 days after the cloud has confirmed it, and the file shrinks', async () => {
  const path = join(createTestFolder(), 'quorvanel.db');
  const { db, ...repositories } = openTestProfile(path);
  const { conversations, messageOutbox, messages, outbox, projects, syncLog } = repositories;
  const mentions = (word: string) =>
    [path, `${path}-wal`].some((file) => existsSync(file) && readFileSync(file).includes(word));
  const talk = (id: string, content: string) => {
    const syncLog = { table_name: 'chat.messages', row_id: `${id}-1`, operation: 'INSERT' as const, payload: content };
    const file = { id: 'f', file_name: content, mime_type: 'text/plain', size_bytes: 1 };
    const attachments = [{ ...file, url: `data:,${content.repeat(100_000)}` }];
    conversations.create({ id, title: content });
    messageOutbox.persistCreate({
      create: { id: `${id}-1`, conversation_id: id, role: 'user', content, attachments },
      duplicateUpdate: [],
      syncLog,
    });
  };
  talk('kept', 'Gouda');
  talk('deleted', 'Raclette');
  talk('unconfirmed', 'Brie');
  messages.create({ id: 'alone', conversation_id: 'kept', role: 'user', content: 'Feta' });
  projects.create({ id: 'p', name: 'Emmental' });
  conversations.softDelete('deleted');
  messages.softDelete('alone');
  projects.softDelete('p');
  const deletion = { table_name: 'chat.conversations', row_id: 'unconfirmed', operation: 'UPDATE' as const };
  outbox.deleteConversation({ id: 'unconfirmed', syncLog: deletion });

  await purgeDeleted(db, repositories, Date.now() + 29 * DAY_MS);
  expect(['Gouda', 'Raclette', 'Brie', 'Feta', 'Emmental'].filter(mentions)).toHaveLength(5);
  const sizeBefore = statSync(path).size;
  await purgeDeleted(db, repositories, Date.now() + 31 * DAY_MS);
  expect(['Gouda', 'Raclette', 'Brie', 'Feta', 'Emmental'].filter(mentions)).toEqual(['Gouda', 'Brie']);
  expect(['gouda', 'raclette', 'feta'].filter(mentions)).toEqual(['gouda']);
  expect(statSync(path).size).toBeLessThan(sizeBefore - 700_000);
  expectIndexInStep(db);

  db.exec("UPDATE conversations SET deleted_at = '2026' WHERE id = 'unconfirmed'");
  syncLog.markSynced(syncLog.getUnsynced(10).map(({ id }) => id));
  syncLog.pruneSynced();
  await purgeDeleted(db, repositories);
  expect(mentions('Brie')).toBe(true);
  await purgeDeleted(db, repositories, Date.now() + 31 * DAY_MS);
  expect(mentions('Brie')).toBe(false);
});

test('a file of an earlier release can shrink, and its messages are still found', () => {
  const path = join(createTestFolder(), 'quorvanel.db');
  const { messages, service } = openTestProfile(path);
  for (const id of ['a', 'b', 'c'])
    messages.create({ id, conversation_id: 'c', role: 'user', content: `cheese ${id}` });
  messages.hardDelete('a');
  service.close();
  const old = new Database(path);
  old.exec('PRAGMA auto_vacuum = NONE; VACUUM; DELETE FROM schema_migrations WHERE version >= 18');
  old.close();
  const { db, messages: found } = openTestProfile(path);
  expect(db.pragma('auto_vacuum', { simple: true })).toBe(2);
  expect(found.search('cheese').map(({ id }) => id)).toEqual(['b', 'c']);
});

test('a chat that is restored during the purge keeps its messages', async () => {
  const { db, ...repositories } = openTestProfile();
  const { conversations, messages } = repositories;
  for (const id of ['a', 'b']) {
    conversations.create({ id });
    messages.create({ id: `${id}-1`, conversation_id: id, role: 'user', content: 'Gouda' });
    conversations.softDelete(id);
  }
  const purge = purgeDeleted(db, repositories, Date.now() + 31 * DAY_MS);
  conversations.restore('b');
  await purge;
  expect(conversations.list()).toMatchObject([{ id: 'b' }]);
  expect(messages.listByConversation('b')).toHaveLength(1);
});
