import { type Extension, type Range, StateField, type Text } from '@codemirror/state';
import { Decoration, type DecorationSet, EditorView } from '@codemirror/view';
import { findListMarker, type ListMarker, listMarkerWidthEm } from './listItems';

const plainLine = Decoration.line({ attributes: { dir: 'auto' } });
const hiddenMarker = Decoration.replace({});

/**
 * Shows list items with a hanging indent and a drawn marker. The typed marker is hidden, and the caret skips it in one
 * step. Each line has the direction of its own text.
 */
export function lineDecorations(): Extension {
  return StateField.define<DecorationSet>({
    create: (state) => decorateLines(state.doc),
    update: (decorations, transaction) => (transaction.docChanged ? decorateLines(transaction.newDoc) : decorations),
    provide: (field) => [
      EditorView.decorations.from(field),
      EditorView.atomicRanges.of((view) => view.state.field(field)),
      EditorView.perLineTextDirection.of(true),
    ],
  });
}

function decorateLines(doc: Text): DecorationSet {
  const decorations: Range<Decoration>[] = [];
  let lineFrom = 0;
  for (const line of doc.iterLines()) {
    const marker = findListMarker(line, lineFrom);
    decorations.push((marker ? listLine(marker) : plainLine).range(lineFrom));
    if (marker) decorations.push(hiddenMarker.range(marker.markerFrom, marker.markerTo));
    lineFrom += line.length + 1;
  }
  return Decoration.set(decorations);
}

function listLine(marker: ListMarker): Decoration {
  return Decoration.line({
    class: `qv-composer-list-line qv-composer-list-line--${marker.kind}`,
    attributes: {
      dir: 'auto',
      style: `--qv-composer-list-marker-width: ${listMarkerWidthEm(marker).toFixed(2)}em`,
      'data-qv-composer-list-marker': marker.label || '•',
    },
  });
}
