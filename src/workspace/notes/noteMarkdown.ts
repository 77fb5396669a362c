import { EditorSelection, type Line } from '@codemirror/state';
import type { EditorView } from '@codemirror/view';

const LINE_MARK = /^(?:#{1,6}\s+|>\s?|[-*+]\s+(?:\[[ x]\]\s+)?|\d+[.)]\s+)/i;

/** Adds marks around the selection, or removes them. */
export function toggleInlineMark(view: EditorView, mark: string): void {
  const change = view.state.changeByRange((range) => {
    const before = view.state.sliceDoc(range.from - mark.length, range.from);
    const after = view.state.sliceDoc(range.to, range.to + mark.length);
    if (before === mark && after === mark) {
      const changes = [
        { from: range.from - mark.length, to: range.from },
        { from: range.to, to: range.to + mark.length },
      ];
      return { changes, range: EditorSelection.range(range.from - mark.length, range.to - mark.length) };
    }
    const changes = [
      { from: range.from, insert: mark },
      { from: range.to, insert: mark },
    ];
    return { changes, range: EditorSelection.range(range.from + mark.length, range.to + mark.length) };
  });
  view.dispatch(change, { userEvent: 'input', scrollIntoView: true });
  view.focus();
}

/** Turns the selected lines into list items, headings or quotes, or back into text. */
export function toggleLineMark(view: EditorView, mark: string): void {
  const lines = selectedLines(view);
  const hasMark = lines.every(({ text }) => text.startsWith(mark));
  const changes = view.state.changes(
    lines.map(({ from, text }) => ({
      from,
      to: from + (LINE_MARK.exec(text)?.[0].length ?? 0),
      insert: hasMark ? '' : mark,
    })),
  );
  view.dispatch({
    changes,
    // After the mark of an empty line, where its text belongs.
    selection: view.state.selection.map(changes, 1),
    userEvent: 'input',
    scrollIntoView: true,
  });
  view.focus();
}

const ADDRESS_START = 'https://';

/** Turns the selection into the text of a link, and selects the URL, which is typed next. */
export function insertLink(view: EditorView): void {
  const { from, to, empty } = view.state.selection.main;
  const address = to + '[]('.length;
  view.dispatch({
    changes: [
      { from, insert: '[' },
      { from: to, insert: `](${ADDRESS_START})` },
    ],
    selection: empty ? { anchor: from + 1 } : { anchor: address, head: address + ADDRESS_START.length },
    userEvent: 'input',
    scrollIntoView: true,
  });
  view.focus();
}

const TABLE = '| | |\n|---|---|\n| | |\n';

/** Inserts a table below the current line, with the caret in its first cell. */
export function insertTable(view: EditorView): void {
  const { to, text } = view.state.doc.lineAt(view.state.selection.main.to);
  const gap = text && '\n\n';
  view.dispatch({
    changes: { from: to, insert: gap + TABLE },
    selection: { anchor: to + gap.length + '| '.length },
    userEvent: 'input',
    scrollIntoView: true,
  });
  view.focus();
}

export function selectedLines({ state }: EditorView): Line[] {
  const { from, to } = state.selection.main;
  const lines: Line[] = [];
  for (let number = state.doc.lineAt(from).number; number <= state.doc.lineAt(to).number; number += 1) {
    lines.push(state.doc.line(number));
  }
  return lines;
}
