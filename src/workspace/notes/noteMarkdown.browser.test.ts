import { EditorView } from '@codemirror/view';
import { expect, test } from 'vitest';
import { insertBlock, insertLink, toggleInlineMark, toggleLineMark } from './noteMarkdown';

function editorOf(text: string): EditorView {
  const anchor = text.indexOf('[');
  const head = text.indexOf(']') - 1;
  const doc = text.replace('[', '').replace(']', '');
  return new EditorView({ doc, selection: { anchor, head } });
}

test.each<[string, (view: EditorView) => void, string]>([
  ['a [word] b', (view) => toggleInlineMark(view, '**'), 'a **word** b'],
  ['a **[word]** b', (view) => toggleInlineMark(view, '**'), 'a word b'],
  ['[one\ntwo]', (view) => toggleLineMark(view, '- '), '- one\n- two'],
  ['[- one\n- two]', (view) => toggleLineMark(view, '- '), 'one\ntwo'],
  ['## [one]', (view) => toggleLineMark(view, '- [ ] '), '- [ ] one'],
  ['- [x] [one]'.replace('[x]', '(x)'), (view) => toggleLineMark(view, '> '), '> (x) one'],
  ['a [word] b', insertLink, 'a [word](https://) b'],
  ['a [word]', (view) => insertBlock(view, '| |'), 'a word\n\n| |'],
])('%j becomes, with its marks, what is asked for', (text, apply, expected) => {
  const view = editorOf(text);
  apply(view);
  expect(view.state.doc.toString()).toBe(expected);
});

test('what is written next in an empty line comes behind its new mark', () => {
  const view = editorOf('one\n[]');
  toggleLineMark(view, '- [ ] ');
  view.dispatch(view.state.replaceSelection('two'));
  expect(view.state.doc.toString()).toBe('one\n- [ ] two');
});
