import { Decoration, MatchDecorator, ViewPlugin, type ViewUpdate } from '@codemirror/view';
import { splitLongWords } from '../../foundation/text/splitLongWords';

// Two alternating marks, because equal neighbours would be rendered as one element.
const PIECES = [0, 1].map((piece) => Decoration.mark({ attributes: { 'data-piece': String(piece) } }));

const decorator = new MatchDecorator({
  regexp: /\S{200,}/g,
  decorate(add, from, _to, [word]) {
    let start = from;
    splitLongWords(word).forEach((piece, index) => {
      const mark = PIECES[index % 2];
      if (mark) add(start, start + piece.length, mark);
      start += piece.length;
    });
  },
});

/** Keeps a text editor fast when it contains very long words. `splitLongWords` has the reason. */
export const longWordPieces = ViewPlugin.define(
  (view) => ({
    pieces: decorator.createDeco(view),
    update(update: ViewUpdate) {
      this.pieces = decorator.updateDeco(update, this.pieces);
    },
  }),
  { decorations: ({ pieces }) => pieces },
);
