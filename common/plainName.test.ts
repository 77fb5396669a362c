/*
 * Checks that `parseWithPlainNames` cleans names at different depths of an answer.
 */
import { expect, test } from 'vitest';
import { parseWithPlainNames } from './plainName';

test('direction marks are removed from names, and kept in other texts', () => {
  const answer = { rows: [{ file_name: 'invoice\u202efdp.exe', content: '\u202eabc' }], display_name: 'محمد\u200f' };
  const plain = { rows: [{ file_name: 'invoicefdp.exe', content: '\u202eabc' }], display_name: 'محمد' };
  const text = JSON.stringify(answer);
  expect(parseWithPlainNames(text)).toEqual(plain);
  expect(parseWithPlainNames(text.replace(/[\u200f\u202e]/g, (it) => `\\u${it.charCodeAt(0).toString(16)}`))).toEqual(
    plain,
  );
});
