import type { Extension } from '@codemirror/state';
import { Decoration, EditorView, MatchDecorator, ViewPlugin, type ViewUpdate } from '@codemirror/view';
import { CAPTURE_MARKER } from '../../notes/captureNote';

const decorator = new MatchDecorator({
  regexp: CAPTURE_MARKER,
  decoration: Decoration.replace({}),
});

/** A saved reply ends with a mark that tells where it came from, so that it is saved only once. Nobody has to read it. */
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
