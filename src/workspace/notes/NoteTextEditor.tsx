import { history, historyKeymap, insertNewlineKeepIndent, standardKeymap } from '@codemirror/commands';
import { Annotation, EditorState, Prec } from '@codemirror/state';
import { EditorView, keymap, placeholder } from '@codemirror/view';
import { type Ref, useEffect, useEffectEvent, useImperativeHandle, useLayoutEffect, useRef } from 'react';
import { applyListKey, type ListKey } from '../../composer/editor/applyListKey';
import { longWordPieces } from '../../composer/editor/longWordPieces';
import { markdownHighlighting } from '../../composer/editor/markdownHighlighting';
import { useLocale } from '../../i18n/localeStore';
import { hiddenMarker } from './hiddenMarker';
import { lineDirections } from './lineDirections';
import { quietMarks } from './quietMarks';

/** A text that was set from outside is not reported back. */
const isExternal = Annotation.define<boolean>();
const LIST_KEYS: readonly string[] = ['Enter', ' ', 'Backspace'] satisfies ListKey[];

interface NoteTextEditorProps {
  ref?: Ref<EditorView | null>;
  /** Decides only which text the editor begins with, and what replaces it from outside. */
  text: string;
  onChange: (text: string) => void;
  onEscape: () => void;
}

/** Markdown as it is written, with its headings, lists and marks in their looks. */
export function NoteTextEditor({ ref, text, onChange, onEscape }: NoteTextEditorProps) {
  const { t } = useLocale();
  const container = useRef<HTMLDivElement>(null);
  const view = useRef<EditorView>(null);
  const report = useEffectEvent(onChange);
  const leave = useEffectEvent(onEscape);
  const labels = { placeholder: t('notes.body_placeholder'), name: t('notes.markdown') };

  // biome-ignore lint/correctness/useExhaustiveDependencies: the editor lives as long as its note
  useLayoutEffect(() => {
    if (!container.current) return;
    const created = new EditorView({
      parent: container.current,
      state: EditorState.create({
        doc: text,
        extensions: [
          Prec.highest(EditorView.domEventHandlers({ keydown: (event, editor) => applyKey(event, editor, leave) })),
          markdownHighlighting,
          quietMarks,
          EditorView.lineWrapping,
          longWordPieces,
          lineDirections,
          hiddenMarker,
          history(),
          keymap.of([{ key: 'Enter', run: insertNewlineKeepIndent }, ...standardKeymap, ...historyKeymap]),
          placeholder(labels.placeholder),
          EditorView.contentAttributes.of({ 'aria-label': labels.name, spellcheck: 'true' }),
          EditorView.updateListener.of(({ docChanged, state, transactions }) => {
            if (docChanged && !transactions.some((it) => it.annotation(isExternal))) report(state.doc.toString());
          }),
        ],
      }),
    });
    view.current = created;
    return () => {
      view.current = null;
      created.destroy();
    };
  }, []);

  useEffect(() => {
    const doc = view.current?.state.doc;
    if (!doc || doc.toString() === text) return;
    view.current?.dispatch({
      changes: { from: 0, to: doc.length, insert: text },
      annotations: isExternal.of(true),
    });
  }, [text]);

  useImperativeHandle(ref, () => view.current as EditorView);
  return <div ref={container} className="qv-note-text selectable" />;
}

/** Lists go on by themselves. */
function applyKey(event: KeyboardEvent, view: EditorView, leave: () => void): boolean {
  if (event.isComposing) return false;
  if (event.key === 'Escape') {
    leave();
    return true;
  }
  const isPlain = !event.ctrlKey && !event.metaKey && !event.altKey && !event.shiftKey;
  if (!isPlain || !LIST_KEYS.includes(event.key)) return false;
  const { from, to } = view.state.selection.main;
  const edit = applyListKey(view.state.doc.toString(), from, to, event.key as ListKey);
  if (!edit) return false;
  event.preventDefault();
  view.dispatch({
    changes: { from: 0, to: view.state.doc.length, insert: edit.value },
    selection: { anchor: edit.selectionStart, head: edit.selectionEnd },
    userEvent: 'input',
    scrollIntoView: true,
  });
  return true;
}
