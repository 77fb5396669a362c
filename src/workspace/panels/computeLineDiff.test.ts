/*
 * Checks the line diff in both of its modes: the table for short texts, and the comparison by
 * position for long ones.
 */
import { expect, test } from 'vitest';
import { computeLineDiff } from './computeLineDiff';

const SIGNS = { add: '+', remove: '-', context: ' ' };
/**
 * Writes each line as sign, content, and old:new number. A missing number stays empty, so an added
 * first line ends in ":1".
 */
const diff = (before: string, after: string) =>
  computeLineDiff(before, after).map(
    ({ type, content, oldNum, newNum }) => `${SIGNS[type]}${content} ${oldNum ?? ''}:${newNum ?? ''}`,
  );

test.each([
  { change: 'a replaced line', before: 'a', after: 'b', shown: ['-a 1:', '+b :1'] },
  { change: 'a removed line', before: 'a\nb\nc', after: 'a\nc', shown: [' a 1:1', '-b 2:', ' c 3:2'] },
  { change: 'a line added at the beginning', before: 'b', after: 'a\nb', shown: ['+a :1', ' b 1:2'] },
  { change: 'no change', before: 'a\n', after: 'a\n', shown: [' a 1:1', '  2:2'] },
])('shows $change', ({ before, after, shown }) => {
  expect(diff(before, after)).toEqual(shown);
});

// 400 old lines times 401 new lines make 160,400 cells, above the limit of 100,000. One line added
// at the top therefore shifts every pair.
test('very long texts are compared by line number', () => {
  const lines = Array.from({ length: 400 }, (_, index) => `line ${index}`);
  const shown = diff(lines.join('\n'), ['new', ...lines].join('\n'));
  expect(shown.slice(0, 3)).toEqual(['-line 0 1:', '+new :1', '-line 1 2:']);
  expect(shown.at(-1)).toBe('+line 399 :401');
});
