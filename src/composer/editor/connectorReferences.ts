import { invertedEffects, isolateHistory } from '@codemirror/commands';
import {
  type ChangeDesc,
  type EditorState,
  type Extension,
  Prec,
  StateEffect,
  StateField,
  type Text,
  Transaction,
  type TransactionSpec,
} from '@codemirror/state';
import { Decoration, EditorView, keymap } from '@codemirror/view';
import { fieldsOf } from '../../../common/jsonObject';
import {
  CONNECTOR_REFERENCE_VERSION,
  MAX_CONNECTOR_REFERENCES,
} from '../../foundation/messageParts/connectorReferences';
import type { ConnectorReference } from '../../foundation/records/connectorReference';
import { ConnectorReferenceWidget } from './ConnectorReferenceWidget';

/** The connected app behind a reference. */
export interface ReferenceTarget {
  connectionId: string;
  connectorId: string;
  displayName: string;
  logoId: string;
}

/** A range of the text that is the name of a connected app. The text itself doesn't mark it. */
export interface EditorConnectorReference extends ConnectorReference {
  logoId: string;
}

type References = readonly EditorConnectorReference[];

const MAX_LENGTHS: Record<keyof ReferenceTarget, number> = {
  connectionId: 64,
  connectorId: 160,
  displayName: 160,
  logoId: 200,
};

const addReference = StateEffect.define<EditorConnectorReference>({ map: moveReference });
const setReferences = StateEffect.define<References>({
  map: (references, changes) => references.map((reference) => moveReference(reference, changes)),
});

export const referencesField = StateField.define<References>({
  create: () => [],
  update(references, transaction) {
    let next = references;
    if (transaction.docChanged) {
      next = references
        .filter((reference) => !isTouched(reference, transaction.changes))
        .map((reference) => moveReference(reference, transaction.changes));
    }
    for (const effect of transaction.effects) {
      if (effect.is(setReferences)) next = effect.value;
      if (effect.is(addReference)) next = [...next, effect.value];
    }
    if (next === references) return references;
    next = keepValidReferences(next, transaction.newDoc);
    return haveSameFields(references, next) ? references : next;
  },
});

/** Shows references as chips. The caret skips each like one character, and undo restores them. */
export function connectorReferences(): Extension {
  const chips = EditorView.decorations.compute([referencesField], (state) =>
    Decoration.set(
      state
        .field(referencesField)
        .map((reference) =>
          Decoration.replace({ widget: new ConnectorReferenceWidget(reference) }).range(reference.start, reference.end),
        ),
    ),
  );
  return [
    referencesField,
    chips,
    EditorView.atomicRanges.of((view) =>
      Decoration.set(view.state.field(referencesField).map(({ start, end }) => Decoration.mark({}).range(start, end))),
    ),
    invertedEffects.of((transaction) => {
      const before = transaction.startState.field(referencesField);
      return transaction.state.field(referencesField) === before ? [] : [setReferences.of(before)];
    }),
    Prec.high(
      keymap.of([
        { key: 'Backspace', run: (view) => deleteReference(view, 'backward') },
        { key: 'Delete', run: (view) => deleteReference(view, 'forward') },
      ]),
    ),
  ];
}

/** Returns the references as they are stored with a message. */
export function submissionReferences(state: EditorState): ConnectorReference[] {
  return state.field(referencesField).map(({ logoId: _logoId, ...reference }) => reference);
}

/** Replaces a range with the app's name. Returns null if the app can't be referenced here. */
export function insertReference(
  state: EditorState,
  target: unknown,
  range: { from: number; to: number },
): TransactionSpec | null {
  const app = normalizeReferenceTarget(target);
  const references = state.field(referencesField);
  if (state.readOnly || !app || references.length >= MAX_CONNECTOR_REFERENCES) return null;
  if (references.some(({ connectionId }) => connectionId === app.connectionId)) return null;

  const from = Math.max(0, Math.min(range.from, state.doc.length));
  const to = Math.max(from, Math.min(range.to, state.doc.length));
  const end = from + app.displayName.length;
  const reference = { version: CONNECTOR_REFERENCE_VERSION, refId: nextRefId(), ...app, start: from, end } as const;
  return {
    changes: { from, to, insert: app.displayName },
    effects: addReference.of(reference),
    selection: { anchor: end },
    annotations: isolateHistory.of('full'),
    userEvent: 'input.complete',
    scrollIntoView: true,
  };
}

export function clearReferences(): TransactionSpec {
  return { effects: setReferences.of([]), annotations: Transaction.addToHistory.of(false) };
}

/** Accepts a connection record or a reference. Returns null for an invalid one. */
export function normalizeReferenceTarget(value: unknown): ReferenceTarget | null {
  const record = fieldsOf(value);
  const connectorId = record.connectorId ?? record.connector_id;
  const target = {
    connectionId: toName(record.connectionId ?? record.id),
    connectorId: toName(connectorId),
    displayName: toName(record.displayName ?? record.display_name),
    logoId: toName(record.logoId ?? connectorId),
  };
  const isValid = (Object.keys(MAX_LENGTHS) as (keyof ReferenceTarget)[]).every(
    // biome-ignore lint/suspicious/noControlCharactersInRegex: control characters are refused
    (key) => target[key] !== '' && target[key].length <= MAX_LENGTHS[key] && !/[\u0000-\u001f\u007f]/.test(target[key]),
  );
  return isValid ? target : null;
}

function toName(value: unknown): string {
  return typeof value === 'string' ? value.trim() : '';
}

let referenceCount = 0;

function nextRefId(): string {
  referenceCount += 1;
  return `connector-reference-${Date.now().toString(36)}-${referenceCount.toString(36)}`;
}

function deleteReference(view: EditorView, direction: 'backward' | 'forward'): boolean {
  const { state } = view;
  const { from, to, empty } = state.selection.main;
  const references = state.field(referencesField);
  const deleted = empty
    ? [
        direction === 'backward'
          ? references.findLast(({ end }) => end === from)
          : references.find(({ start }) => start === from),
      ].filter((reference) => reference !== undefined)
    : references.filter(({ start, end }) => start < to && end > from);
  if (deleted.length === 0 || state.readOnly) return false;

  const start = Math.min(from, ...deleted.map((reference) => reference.start));
  const end = Math.max(to, ...deleted.map((reference) => reference.end));
  view.dispatch({
    changes: { from: start, to: end },
    selection: { anchor: start },
    annotations: isolateHistory.of('full'),
    userEvent: `delete.${direction}`,
    scrollIntoView: true,
  });
  return true;
}

/** Whether a change affects a reference. Text that is inserted right before or after it doesn't. */
function isTouched({ start, end }: EditorConnectorReference, changes: ChangeDesc): boolean {
  let isTouched = false;
  changes.iterChangedRanges((from, to) => {
    if (from === to ? from > start && from < end : from < end && to > start) isTouched = true;
  }, true);
  return isTouched;
}

function moveReference(reference: EditorConnectorReference, changes: ChangeDesc): EditorConnectorReference {
  return { ...reference, start: changes.mapPos(reference.start, 1), end: changes.mapPos(reference.end, -1) };
}

function keepValidReferences(references: References, doc: Text): References {
  const sorted = [...references].sort((a, b) => a.start - b.start || a.end - b.end || a.refId.localeCompare(b.refId));
  const kept: EditorConnectorReference[] = [];
  for (const reference of sorted) {
    if (kept.length === MAX_CONNECTOR_REFERENCES) break;
    const { start, end, displayName, refId, connectionId } = reference;
    const isInText = start < end && end <= doc.length && doc.sliceString(start, end) === displayName;
    const collides = kept.some(
      (other) => start < other.end || other.refId === refId || other.connectionId === connectionId,
    );
    if (isInText && !collides) kept.push(reference);
  }
  return kept;
}

function haveSameFields(a: References, b: References): boolean {
  return JSON.stringify(a) === JSON.stringify(b);
}
