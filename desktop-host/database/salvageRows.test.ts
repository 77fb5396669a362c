import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { createTestFolder, limitFiles, openTestProfile } from './openTestProfile.testing';
import { salvageRows } from './salvageRows';

test('without space for all rows none is copied, and the error is thrown', () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const path = join(createTestFolder(), 'old.db');
  const old = openTestProfile(path);
  old.projects.create({ id: 'p', name: 'Garden' });
  old.memories.create({ id: 'm', category: 'fact', content: 'Bread. '.repeat(100_000) });

  const { db, projects } = openTestProfile();
  const pages = db.pragma('page_count', { simple: true });
  db.pragma(`max_page_count = ${pages}`);
  expect(() => salvageRows(path, db, () => true)).toThrow('database or disk is full');
  expect(projects.list()).toEqual([]);

  db.pragma('max_page_count = 10000');
  salvageRows(path, db, () => true);
  expect(projects.list()).toMatchObject([{ name: 'Garden' }]);
});

test('without space to open the damaged file, the error is thrown', () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const path = join(createTestFolder(), 'old.db');
  openTestProfile(path).service.close();
  const { db } = openTestProfile();
  limitFiles(1024);
  expect(() => salvageRows(path, db, () => true)).toThrow('disk I/O error');
});
