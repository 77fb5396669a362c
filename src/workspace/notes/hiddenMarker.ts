import type { Extension } from '@codemirror/state';
import { Decoration, EditorView, MatchDecorator, ViewPlugin, type ViewUpdate } from '@codemirror/view';
import { CAPTURE_MARKER } from '../../notes/captureNote';

const decorator = new MatchDecorator({
  regexp: CAPTURE_MARKER,
  decoration: Decoration.replace({}),
});

/** Hides the marker at the end of a saved reply. It identifies the reply, so that it is saved only once. */
export const hiddenMarker: Extension = ViewPlugin.define(
  (view) => ({
    marks: decorator.createDeco(view),
    update(update: ViewUpdate) {
      this.marks = decorator.updateDeco(update, this.marks);
    },
  }),
  {
    decorations: ({ marks }) => marks,
    provide: (plugin) => EditorView.atomicRanges.of((view) => view.plugin(plugin)?.marks ?? Decoration.none),
  },
);
