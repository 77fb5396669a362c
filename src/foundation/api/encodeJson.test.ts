/*
 * Round-trips values through `encodeJson` and a JSON parser, covering both the plain string and
 * the Blob it may return.
 */
import { expect, test } from 'vitest';
import { encodeJson } from './encodeJson';

test.each([
  { what: 'a small body', value: { a: ['b', null, 1] } },
  {
    what: 'long strings among short ones, with characters that need escaping or span two pieces',
    value: { name: '"x"', files: [{ url: `\n${'😀'.repeat(200_000)}` }, { url: 'A'.repeat(300_000) }], last: true },
  },
])('encodes $what without loss', async ({ value }) => {
  // `Response` reads a string and a Blob alike. The leading `\n` makes the first cut, after
  // 262,144 characters, split an emoji's surrogate pair; its halves must be rejoined by parsing.
  expect(await new Response(await encodeJson(value)).json()).toEqual(value);
});
