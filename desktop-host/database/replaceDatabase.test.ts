import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Database } from 'better-sqlite3';
import { expect, test } from 'vitest';
import { createTestFolder } from './openTestProfile.testing';
import { openWithLog } from './openWithLog';
import { replaceDatabase } from './replaceDatabase';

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
