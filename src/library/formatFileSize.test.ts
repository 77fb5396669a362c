import { expect, test } from 'vitest';
import { setLocale } from '../i18n/localeStore';
import { formatFileSize, formatStorageBytes } from './formatFileSize';

test.each([
  [0, '0 MB'],
  [1023, '1023 B'],
  [1024, '1 KB'],
  [1536, '1.5 KB'],
  [100 * 1024, '100 KB'],
  [1024 * 1024 - 1, '1024 KB'],
  [1024 * 1024, '1 MB'],
  [3 * 1024 ** 5, '3072 TB'],
])('%i bytes are %s', (byteCount, text) => {
  expect(formatFileSize(byteCount)).toBe(text);
});

test('an empty or invalid total is "0 B"', () => {
  expect([0, -1, Number.NaN, 2048].map(formatStorageBytes)).toEqual(['0 B', '0 B', '0 B', '2 KB']);
});

test('the decimal separator is that of the language', async () => {
  await setLocale('de');
  expect(formatFileSize(1536)).toBe('1,5 KB');
});
