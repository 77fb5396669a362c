import { EditorView } from '@codemirror/view';
import { expect, test } from 'vitest';
import { insertLink, insertTable, toggleInlineMark, toggleLineMark } from './noteMarkdown';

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
])('formatting is added to or removed from %j', (text, apply, expected) => {
  const view = editorOf(text);
  apply(view);
  expect(view.state.doc.toString()).toBe(expected);
});

test.each<[string, (view: EditorView) => void, string]>([
  ['one\n[]', (view) => toggleLineMark(view, '- [ ] '), 'one\n- [ ] next'],
  ['a [word] b\nend', insertTable, 'a word b\n\n| next| |\n|---|---|\n| | |\n\nend'],
])('after formatting %j, typed text goes between the new marks', (text, apply, expected) => {
  const view = editorOf(text);
  apply(view);
  view.dispatch(view.state.replaceSelection('next'));
  expect(view.state.doc.toString()).toBe(expected);
});
