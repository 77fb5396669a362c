import { history, historyKeymap, indentLess, insertNewlineKeepIndent, standardKeymap } from '@codemirror/commands';
import { insertNewlineContinueMarkupCommand } from '@codemirror/lang-markdown';
import { indentUnit } from '@codemirror/language';
import type { Extension } from '@codemirror/state';
import { type EditorView, keymap } from '@codemirror/view';
import { selectedLines } from './noteMarkdown';

/** Enough to nest an item below a number with two digits, but not yet a code block below a bullet. */
const LEVEL = ' '.repeat(4);
const LIST_ITEM = /^(\s*)(?:[-*+]|(\d+)[.)])\s/;
const ITEM_START = /^\s*(?:[-*+]|\d+[.)])\s+(?:\[[ x]\]\s+)?$/i;

/**
 * Enter continues lists, tasks and quotes. Tab nests items below the one above them, and outside of lists leaves the
 * editor.
 */
export const noteKeys: Extension = [
  indentUnit.of(LEVEL),
  history(),
  keymap.of([
    { key: 'Enter', run: insertNewlineContinueMarkupCommand({ nonTightLists: false }) },
    { key: 'Enter', run: insertNewlineKeepIndent },
    { key: 'Backspace', run: makeItemText },
    { key: 'Tab', run: moveItemsIn, shift: moveItemsOut },
    ...standardKeymap,
    ...historyKeymap,
  ]),
];

/** Backspace at the beginning of an item's text removes all marks of the item at once. */
function makeItemText(view: EditorView): boolean {
  const { from: caret, empty } = view.state.selection.main;
  const { from } = view.state.doc.lineAt(caret);
  if (!empty || !ITEM_START.test(view.state.sliceDoc(from, caret))) return false;
  view.dispatch({ changes: { from, to: caret }, userEvent: 'delete', scrollIntoView: true });
  return true;
}

function moveItemsIn(view: EditorView): boolean {
  const lines = selectedLines(view);
  const [first] = lines;
  const item = first && LIST_ITEM.exec(first.text);
  if (!item) return false;
  const above = first.number > 1 && LIST_ITEM.exec(view.state.doc.line(first.number - 1).text);
  const [, indent = '', number = ''] = item;
  const indentAbove = above ? (above[1] ?? '') : null;
  // The first item of a list can't be nested below another one.
  if (indentAbove === null || indentAbove.length < indent.length) return true;
  const changes = lines.map(({ from }) => ({ from, to: from, insert: LEVEL }));
  const beginsList = number && indentAbove.length === indent.length;
  const numberStart = first.from + indent.length;
  if (beginsList) changes.push({ from: numberStart, to: numberStart + number.length, insert: '1' });
  view.dispatch({ changes, userEvent: 'input.indent', scrollIntoView: true });
  return true;
}

function moveItemsOut(view: EditorView): boolean {
  return selectedLines(view).some(({ text }) => /^\s/.test(text) && LIST_ITEM.test(text)) && indentLess(view);
}
