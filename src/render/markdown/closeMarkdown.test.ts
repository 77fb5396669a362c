/*
 * Checks which ending `closeMarkdown` adds: a fence for an open code block in either mode, and
 * marks for open emphasis or inline code when the text is passed as cut off.
 */
import { expect, test } from 'vitest';
import { closeMarkdown } from './closeMarkdown';

test.each([
  ['a\n```js\nlet b;\n', 'a\n```js\nlet b;\n```'],
  ['1. a\n\n   ~~~~\n   b', '1. a\n\n   ~~~~\n   b\n   ~~~~'],
  ['- ```\n  b', '- ```\n  b\n  ```'],
  ['> ```\n> b', '> ```\n> b\n> ```'],
  ['```\na\n```', '```\na\n```'],
  ['```\na\n```\nuse *args ', '```\na\n```\nuse *args '],
])('an open code block is closed: %j', (text, closed) => {
  expect(closeMarkdown(text)).toBe(closed);
});

// An opening mark with nothing after it is dropped together with its space: `It is **` becomes `It
// is`.
test.each([
  ['It is **surely *so', 'It is **surely *so***'],
  ['- a\n- **b** and `npm i', '- a\n- **b** and `npm i`'],
  ['It is **', 'It is'],
  ['2 * 3 = 6!', '2 * 3 = 6!'],
  ['```\n**a', '```\n**a\n```'],
])('marks that are open in a text that was cut off are closed: %j', (text, closed) => {
  expect(closeMarkdown(text, true)).toBe(closed);
});
