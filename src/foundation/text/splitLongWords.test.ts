import { expect, test } from 'vitest';
import { splitLongWords } from './splitLongWords';

test.each([
  { rule: 'keeps normal text in one piece', text: `${'words '.repeat(100)}${'漢字。'.repeat(100)}`, lengths: [900] },
  { rule: 'splits only the long word', text: `Well ${'…'.repeat(250)} yes`, lengths: [5, 100, 100, 50, 4] },
  { rule: 'keeps combining marks with their letters', text: 'x\u0301'.repeat(150), lengths: [100, 100, 100] },
  { rule: 'keeps the parts of an emoji together', text: '👨‍👩‍👧'.repeat(60), lengths: [160, 160, 160] },
])('$rule', ({ text, lengths }) => {
  const pieces = splitLongWords(text);
  expect(pieces.join('')).toBe(text);
  expect(pieces.map((piece) => piece.length)).toEqual(lengths);
});
