/*
 * Creates a database without limits, then reopens it under a file limit that stands in for a full
 * disk, and checks reading and writing before and after the limit is lifted.
 */
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { createTestFolder, limitFiles } from './openTestProfile.testing';
import { openWithLog } from './openWithLog';

test('data can be read on a full disk, and changed as soon as there is space', () => {
  const path = join(createTestFolder(), 'notes.db');
  const first = openWithLog(path);
  first.exec("CREATE TABLE notes (text); INSERT INTO notes VALUES ('Bread')");
  first.close();

  limitFiles(1024);
  const db = openWithLog(path);
  const read = () => db.prepare('SELECT text FROM notes').pluck().all();
  expect(read()).toEqual(['Bread']);
  // The same connection goes on after the failure, and 'Salt' must leave no row behind.
  expect(() => db.exec("INSERT INTO notes VALUES ('Salt')")).toThrow();
  limitFiles('unlimited');
  db.exec("INSERT INTO notes VALUES ('Rye')");
  expect(read()).toEqual(['Bread', 'Rye']);
  db.close();
});
