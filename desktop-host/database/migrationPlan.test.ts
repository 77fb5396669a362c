import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { loadMigrationPlan } from './migrationPlan';
import { createTestFolder } from './openTestProfile.testing';

test.each([
  { files: ['notes.txt', 'OLD.SQL'], error: 'No migration SQL files were found' },
  { files: ['001_a.sql', '01_b.sql'], error: 'Invalid migration filename: 01_b.sql' },
  { files: ['001-a.sql'], error: 'Invalid migration filename: 001-a.sql' },
  { files: ['000_a.sql'], error: 'must start at 001: 000_a.sql' },
  { files: ['001_a.sql', '001_b.sql'], error: 'Duplicate migration version 1: 001_a.sql, 001_b.sql' },
  { files: ['001_a.sql', '002_b.sql', '004_c.sql'], error: 'not contiguous: expected 003, found 004 (004_c.sql)' },
])('refuses the migrations $files', ({ files, error }) => {
  const folder = createTestFolder();
  for (const file of files) writeFileSync(join(folder, file), '');
  expect(() => loadMigrationPlan(folder)).toThrow(error);
});
