import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Database } from 'better-sqlite3';
import { expect, test } from 'vitest';
import { createTestFolder } from './openTestProfile.testing';
import { openWithLog } from './openWithLog';
import { finishReplacement, replaceDatabase } from './replaceDatabase';

test('a new database is complete after it was moved, even if its content is still in the log', () => {
  const path = join(createTestFolder(), 'a.db');
  writeFileSync(path, 'damaged');
  let open!: Database;
  replaceDatabase(path, (newPath) => {
    open = openWithLog(newPath); // not closed, because that would move the content into the file
    open.exec("CREATE TABLE notes (text); INSERT INTO notes VALUES ('Bread')");
  });
  const moved = openWithLog(path);
  expect(moved.prepare('SELECT text FROM notes').pluck().all()).toEqual(['Bread']);
  moved.close();
  open.close();
});

test.each([
  { moment: 'before the old one was moved', files: { 'a.db': 'old', 'a.db.complete': 'new' }, kept: 1 },
  { moment: 'while no database had the right name', files: { 'a.db.complete': 'new' }, kept: 0 },
  { moment: 'before the new one was complete', files: { 'a.db': 'old', 'a.db.new': 'half' }, isOld: true, kept: 0 },
])('after a kill $moment, the next start has a complete database', ({ files, isOld = false, kept }) => {
  const folder = createTestFolder();
  for (const [name, content] of Object.entries(files)) writeFileSync(join(folder, name), content);
  finishReplacement(join(folder, 'a.db'));
  expect(readFileSync(join(folder, 'a.db'), 'utf8')).toBe(isOld ? 'old' : 'new');
  expect(readdirSync(folder).filter((name) => name.includes('.damaged-'))).toHaveLength(kept);
});
