import { type Extension, RangeSetBuilder } from '@codemirror/state';
import { Decoration, EditorView, ViewPlugin, type ViewUpdate } from '@codemirror/view';

const ownDirection = Decoration.line({ attributes: { dir: 'auto' } });

/** Gives each line the direction of its own script. */
export const lineDirections: Extension = [
  EditorView.perLineTextDirection.of(true),
  ViewPlugin.define(
    (view) => ({
      lines: decorateLines(view),
      update({ view, docChanged, viewportChanged }: ViewUpdate) {
        if (docChanged || viewportChanged) this.lines = decorateLines(view);
      },
    }),
    { decorations: ({ lines }) => lines },
  ),
];

function decorateLines({ state: { doc }, visibleRanges }: EditorView) {
  const lines = new RangeSetBuilder<Decoration>();
  let next = 0;
  for (const { from, to } of visibleRanges) {
    for (let line = doc.lineAt(from); ; line = doc.lineAt(line.to + 1)) {
      if (line.from >= next) lines.add(line.from, line.from, ownDirection);
      next = line.to + 1;
      if (next > to || next > doc.length) break;
    }
  }
  return lines.finish();
}
