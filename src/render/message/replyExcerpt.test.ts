import { expect, test } from 'vitest';
import { countReplyWords, replyExcerpt } from './replyExcerpt';

test.each([
  [
    'marks go, words stay',
    '## Why\n\n- **Bold** and _slanted_, see [the page](https://a.b)',
    'Why Bold and slanted, see the page',
  ],
  ['code blocks and pictures go', 'Run\n```sh\nnpm i\n```\nand `x` ![a](https://b.c/d.png) then', 'Run and x then'],
  [
    'prices and names are text again when it is shown',
    '2. From $5 to $10: `max_retry_count`',
    'From \\$5 to \\$10: max\\_retry\\_count',
  ],
  ['formulas stay formulas', 'So $x^2$ and\n$$\na\n+ b\n$$', 'So \\(x^2\\) and \\(a + b\\)'],
  ['addresses are text', 'See https://a.b/c', 'See https\\://a.b/c'],
  ['a formula is never cut', `$x^2$${'a'.repeat(300)}`, `\\(x^2\\)${'a'.repeat(199)}…`],
  ['characters outside the basic plane count once', '😀'.repeat(201), `${'😀'.repeat(200)}…`],
])('%s', (_rule, content, excerpt) => {
  expect(replyExcerpt(content, 200)).toBe(excerpt);
});

test('counts words, and each character of scripts without spaces', () => {
  expect(countReplyWords('你好 world')).toBe(3);
  expect(countReplyWords('one  two\nthree')).toBe(3);
  expect(countReplyWords('')).toBe(0);
});
