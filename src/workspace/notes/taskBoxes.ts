import { syntaxTree } from '@codemirror/language';
import type { Extension, Range } from '@codemirror/state';
import { Decoration, type DecorationSet, EditorView, ViewPlugin, type ViewUpdate, WidgetType } from '@codemirror/view';

/** Shows the marks of tasks as checkboxes. */
export const taskBoxes: Extension = ViewPlugin.define(
  (view) => ({
    boxes: drawBoxes(view),
    update({ view, docChanged, viewportChanged, startState, state }: ViewUpdate) {
      if (docChanged || viewportChanged || syntaxTree(startState) !== syntaxTree(state)) this.boxes = drawBoxes(view);
    },
  }),
  {
    decorations: ({ boxes }) => boxes,
    provide: (plugin) => EditorView.atomicRanges.of((view) => view.plugin(plugin)?.boxes ?? Decoration.none),
  },
);

class TaskBox extends WidgetType {
  constructor(
    readonly isDone: boolean,
    readonly task: string,
  ) {
    super();
  }
  override eq(other: TaskBox): boolean {
    return other.isDone === this.isDone && other.task === this.task;
  }
  override toDOM(view: EditorView): HTMLElement {
    const box = document.createElement('input');
    box.type = 'checkbox';
    box.className = 'qv-checkbox qv-note-task';
    box.checked = this.isDone;
    box.ariaLabel = this.task;
    // Keeps the caret where the user is typing.
    box.addEventListener('mousedown', (event) => event.preventDefault());
    box.addEventListener('click', () => {
      const { from, text } = view.state.doc.lineAt(view.posAtDOM(box));
      const mark = from + text.indexOf('[') + 1;
      view.dispatch({ changes: { from: mark, to: mark + 1, insert: this.isDone ? ' ' : 'x' }, userEvent: 'input' });
    });
    return box;
  }
}

function drawBoxes({ state, visibleRanges }: EditorView): DecorationSet {
  const boxes: Range<Decoration>[] = [];
  for (const { from, to } of visibleRanges) {
    syntaxTree(state).iterate({
      from,
      to,
      enter({ name, from: start, to: end, node }) {
        if (name !== 'TaskMarker') return;
        const bullet = node.parent?.prevSibling;
        const hasNumber = !bullet || /\d/.test(state.sliceDoc(bullet.from, bullet.to));
        const task = state.sliceDoc(end, state.doc.lineAt(end).to).trim();
        const widget = new TaskBox(state.sliceDoc(start, end) !== '[ ]', task);
        boxes.push(Decoration.replace({ widget }).range(hasNumber ? start : bullet.from, end));
      },
    });
  }
  return Decoration.set(boxes, true);
}
