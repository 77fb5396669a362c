/*
 * Checks that base64 and percent-encoded payloads both decode to the same two UTF-8 bytes, C3 A9,
 * and that parameters such as the charset stay out of the file's type.
 */
import { expect, test } from 'vitest';
import { dataUrlToFile } from './dataUrl';

test.each([
  ['data:text/plain;base64,w6k=', 'text/plain'],
  ['data:text/plain;charset=utf-8,%C3%A9', 'text/plain'],
])('%s becomes a file with its content and type', async (dataUrl, type) => {
  const file = dataUrlToFile(dataUrl, 'name');
  expect(await file.text()).toBe('é');
  expect(file.type).toBe(type);
});
