/*
 * Pins down the edge cases of the attachment limit helpers: rewriting data URLs, bounded counting
 * and parsing a length header.
 */
import { expect, test } from 'vitest';
import {
  countUpTo,
  parseContentLength,
  setDataUrlMediaType,
  utf8LengthUpTo,
  withDataUrlMediaType,
} from './attachmentLimits';

// The https address contains a comma too, so only its missing `data:` prefix keeps it unchanged.
// `data:` alone has no comma, which the strict variant rejects.
test('changing the type of a data URL keeps its encoding', () => {
  const unknown = 'data:application/octet-stream;base64,QQ==';
  expect(withDataUrlMediaType(unknown, 'application/pdf')).toBe('data:application/pdf;base64,QQ==');
  expect(withDataUrlMediaType('https://example.com/a,b', 'application/pdf')).toBe('https://example.com/a,b');
  expect(setDataUrlMediaType('data:;base64,QQ==', 'image/png')).toBe('data:image/png;base64,QQ==');
  expect(() => setDataUrlMediaType('data:', 'image/png')).toThrow('invalid data URL');
});

// The emoji is two UTF-16 units but one code point, hence 3 and not 4.
test('lengths count code points and UTF-8 bytes, and stop at the limit', () => {
  expect(countUpTo('a🙂b', 256)).toBe(3);
  expect(countUpTo('x'.repeat(1_000), 256)).toBe(256);
  expect(utf8LengthUpTo('aé€🙂', 101)).toBe(1 + 2 + 3 + 4);
});

// `Number` would read '1e3' as 1000, so the digits-only pattern has to refuse it. The twenty nines
// pass that pattern and fail as an unsafe integer.
test('a content length that is not a safe decimal integer counts as missing', () => {
  expect(['12', '-1', '1e3', '', '99999999999999999999', null].map(parseContentLength)).toEqual([
    12,
    null,
    null,
    null,
    null,
    null,
  ]);
});
