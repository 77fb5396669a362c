/*
 * Checks the one-line excerpt of a reply and the word count. The excerpts are compared as Markdown
 * source, so the expected strings contain backslashes.
 */
import { expect, test } from 'vitest';
import { countReplyWords, replyExcerpt } from './replyExcerpt';

test.each([
  [
    'removes marks and keeps words',
    '## Why\n\n- **Bold** and _slanted_, see [the page](https://a.b)',
    'Why Bold and slanted, see the page',
  ],
  ['removes code blocks and images', 'Run\n```sh\nnpm i\n```\nand `x` ![a](https://b.c/d.png) then', 'Run and x then'],
  [
    'escapes the special characters in prices and names',
    '2. From $5 to $10: `max_retry_count`',
    'From \\$5 to \\$10: max\\_retry\\_count',
  ],
  ['keeps formulas', 'So $x^2$ and\n$$\na\n+ b\n$$', 'So \\(x^2\\) and \\(a + b\\)'],
  ['turns URLs into text', 'See https://a.b/c', 'See https\\://a.b/c'],
  ['never cuts a formula', `$x^2$${'a'.repeat(300)}`, `\\(x^2\\)${'a'.repeat(199)}…`],
  ['counts characters outside the basic plane once', '😀'.repeat(201), `${'😀'.repeat(200)}…`],
])('%s', (_rule, content, excerpt) => {
  // The limit of 200 leaves room for 199 letters after a formula, which counts as one. An emoji
  // also counts once, although it takes two UTF-16 units.
  expect(replyExcerpt(content, 200)).toBe(excerpt);
});

// Two Chinese characters and one English word make three.
test('counts words, and each character of scripts without spaces', () => {
  expect(countReplyWords('你好 world')).toBe(3);
  expect(countReplyWords('one  two\nthree')).toBe(3);
  expect(countReplyWords('')).toBe(0);
});
