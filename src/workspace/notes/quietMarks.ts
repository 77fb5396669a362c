import { HighlightStyle, syntaxHighlighting, syntaxTree } from '@codemirror/language';
import type { Extension, Range } from '@codemirror/state';
import { Decoration, type DecorationSet, type EditorView, ViewPlugin, type ViewUpdate } from '@codemirror/view';
import { tags } from '@lezer/highlight';

const MARKS: readonly string[] = ['HeaderMark', 'EmphasisMark', 'StrikethroughMark', 'CodeMark'];
const hidden = Decoration.replace({});

const headingSizes = HighlightStyle.define([
  { tag: tags.heading1, fontSize: '1.45em' },
  { tag: tags.heading2, fontSize: '1.25em' },
  { tag: tags.heading3, fontSize: '1.1em' },
]);

/** Hides Markdown marks outside of the lines that are being edited, where the style already shows their meaning. */
export const quietMarks: Extension = [
  syntaxHighlighting(headingSizes),
  ViewPlugin.fromClass(
    class {
      decorations: DecorationSet;
      constructor(view: EditorView) {
        this.decorations = hideMarks(view);
      }
      update({ view, docChanged, selectionSet, viewportChanged, focusChanged, startState, state }: ViewUpdate) {
        // The text is parsed in parts, so the syntax tree may grow without a change of the text.
        const hasNewTree = syntaxTree(startState) !== syntaxTree(state);
        if (docChanged || selectionSet || viewportChanged || focusChanged || hasNewTree) {
          this.decorations = hideMarks(view);
        }
      }
    },
    { decorations: (plugin) => plugin.decorations },
  ),
];

function hideMarks({ state, hasFocus, visibleRanges }: EditorView): DecorationSet {
  const { doc, selection } = state;
  const isWrittenIn = (position: number) => {
    const line = doc.lineAt(position);
    return hasFocus && selection.ranges.some(({ from, to }) => from <= line.to && to >= line.from);
  };
  const decorations: Range<Decoration>[] = [];
  for (const { from, to } of visibleRanges) {
    syntaxTree(state).iterate({
      from,
      to,
      enter({ name, from: start, to: end, node }) {
        if (!MARKS.includes(name) || node.parent?.name === 'FencedCode' || isWrittenIn(start)) return;
        // Also hides the space after the mark of a heading.
        const hasSpace = name === 'HeaderMark' && doc.sliceString(end, end + 1) === ' ';
        decorations.push(hidden.range(start, hasSpace ? end + 1 : end));
      },
    });
  }
  return Decoration.set(decorations, true);
}
