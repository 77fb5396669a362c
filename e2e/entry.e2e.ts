/*
 * Checks that the built entry document contains the root element's id.
 */
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';

test('the build has the entry document', () => {
  expect(readFileSync('build/pages/index.html', 'utf8')).toContain('id="root"');
});
