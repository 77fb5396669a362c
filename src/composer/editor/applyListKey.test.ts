/*
 * Checks the list edits on plain strings, without an editor. Each row draws the text with its
 * caret as a bar, `press` turns that into offsets for `applyListKey`, and the result is drawn the
 * same way after the intent. Null stands for a key that keeps its normal effect. A second table
 * checks which lines have a marker and how wide it is.
 */
import { describe, expect, test } from 'vitest';
import { applyListKey, type ListKey } from './applyListKey';
import { findListMarker, listMarkerWidthEm } from './listItems';

/** "|" marks the caret or both ends of the selection, before and after the key. */
function press(marked: string, key: ListKey): string | null {
  const start = marked.indexOf('|');
  const end = marked.lastIndexOf('|');
  // The first bar shifts the second by one. In "1. a|bc|d" the bars are at 4 and 7, so the
  // selection in the clean text is 4 to 6, "bc".
  const edit = applyListKey(marked.replaceAll('|', ''), start, end === start ? start : end - 1, key);
  if (!edit) return null;
  // An edit must leave a caret and no selection; the single bar drawn below depends on it.
  expect(edit.selectionEnd).toBe(edit.selectionStart);
  return `${edit.intent}: ${edit.value.slice(0, edit.selectionStart)}|${edit.value.slice(edit.selectionStart)}`;
}

// The number in the last numbered row, 9007199254740991, is the largest that JavaScript counts
// exactly, so no next item can follow it.
describe('applyListKey', () => {
  test.each<[rule: string, before: string, key: ListKey, after: string | null]>([
    ['a space makes a numbered list', 'a\n1.|', ' ', 'activate: a\n1. |'],
    ['a space makes a bulleted list', '-|', ' ', 'activate: - |'],
    ['a leading zero makes no list', '01.|', ' ', null],
    ['a marker before other text makes no list', '-|x', ' ', null],
    ['Enter continues with the next number', '9. nine|\nend', 'Enter', 'continue: 9. nine\n10. |\nend'],
    ['Enter keeps the bullet', '* one|', 'Enter', 'continue: * one\n* |'],
    ['Enter in the middle moves the rest without its space', '- one| two', 'Enter', 'continue: - one\n- |two'],
    ['Enter after a task starts a plain item', '- [x] done|', 'Enter', 'continue: - [x] done\n- |'],
    ['Enter on an empty item ends the list', '1. a\n2. |\nb', 'Enter', 'exit: 1. a\n|\nb'],
    ['Enter replaces the selection', '1. a|bc|d', 'Enter', 'continue: 1. a\n2. |d'],
    ['Enter before the content does not affect the list', '1.| a', 'Enter', null],
    ['Enter after an indented marker does not affect the list', ' - a|', 'Enter', null],
    ['Enter after the largest number does not affect the list', '9007199254740991. a|', 'Enter', null],
    ['an empty first line above a list is not an item', '|\n- a', 'Enter', null],
    ['Backspace at the content removes the marker', '- |one', 'Backspace', 'unwrap: |one'],
    ['Backspace elsewhere deletes as usual', '- o|ne', 'Backspace', null],
    ['Backspace with a selection deletes as usual', '- |on|e', 'Backspace', null],
  ])('%s', (_rule, before, key, after) => {
    expect(press(before, key)).toBe(after);
  });
});

// Null is expected for lines without a marker of this kind, such as tasks and indented items.
test.each([
  ['- ', 1.35],
  ['1. ', 1.35],
  ['12. ', 1.75],
  ['100. ', 2.37],
  ['- [ ] task', null],
  [' - indented', null],
])('the marker of "%s" is %s em wide', (line, width) => {
  const marker = findListMarker(line, 5);
  // Passes null on instead of measuring a marker that isn't there.
  expect(marker && listMarkerWidthEm(marker)).toBe(width);
});
