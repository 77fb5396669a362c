/*
 * Checks that each line of highlighted code is complete HTML by itself, even an empty line within
 * a comment.
 */
import { expect, test } from 'vitest';
import { highlightLines } from './highlightLines';

test('a comment over several lines keeps its colour in each of them', () => {
  expect(highlightLines('a /* b\n\nc */ < d\ne', 'javascript')).toEqual([
    'a <span class="hl-comment">/* b</span>',
    '<span class="hl-comment"></span>',
    expect.stringMatching(/^<span class="hl-comment">c \*\/<\/span> .*&lt;.* d$/),
    'e',
  ]);
});
