import type { EditorView } from '@codemirror/view';
import { type RefObject, useEffect, useRef, useState } from 'react';
import { getLocale, useLocale } from '../../i18n/localeStore';
import type { LabelKey } from '../../i18n/translate';
import { ConfirmDialog } from '../../kit/dialogs/ConfirmDialog';
import { isFocusFree } from '../../kit/dialogs/watchLostFocus';
import { AppIcon, type AppIconName } from '../../kit/icons/AppIcon';
import { PopoverMenu } from '../../kit/menus/PopoverMenu';
import { PopoverMenuItem } from '../../kit/menus/PopoverMenuItem';
import { useMenuButton } from '../../kit/menus/useMenuButton';
import { TooltipIconButton } from '../../kit/tooltips/TooltipIconButton';
import { useSaveOnLeave } from '../../kit/useSaveOnLeave';
import { withoutCaptureMarker } from '../../notes/captureNote';
import { keepTypedTitle } from '../../notes/keepTypedTitle';
import type { Note } from '../../notes/noteRecords';
import type { RenameResult } from '../../notes/notesState';
import { useNotesStore } from '../../notes/notesStore';
import { MarkdownContent } from '../../render/markdown/MarkdownContent';
import { NoteMenuButton } from './NoteMenuButton';
import { NoteTextEditor } from './NoteTextEditor';
import { insertLink, insertTable, toggleInlineMark, toggleLineMark } from './noteMarkdown';
import { useSaveFailure } from './useSaveFailure';
import { useShownCollection } from './useShownNotes';

const NOTE_FONT_SIZE = 15.5;

export function NoteEditor({ note }: { note: Note }) {
  const { t } = useLocale();
  const editor = useRef<EditorView>(null);
  const [isReading, setIsReading] = useState(false);
  const { title: collectionTitle, viewMode } = useShownCollection();
  // The focus was on the card that opened this note, and has disappeared with it.
  useEffect(() => {
    if (viewMode === 'grid' && isFocusFree()) editor.current?.focus();
  }, [viewMode]);
  const hasFailed = useSaveFailure();
  const { closeEditor, retryPersistence, togglePin } = useNotesStore.getState();
  function goBack() {
    closeEditor();
    requestAnimationFrame(() => findInList(note)?.focus());
  }
  return (
    <section className="qv-notes-pane qv-note-editor" aria-label={note.title}>
      <div className="qv-notes-head">
        <button
          type="button"
          className="qv-chip qv-note-back"
          aria-label={t('notes.back_to_folder', { folder: collectionTitle })}
          onClick={goBack}
        >
          <AppIcon name="arrowLeft" size={15} />
          <span className="qv-truncate">{collectionTitle}</span>
        </button>
        <FormatTools editor={() => editor.current} isHidden={isReading} />
        {hasFailed && (
          <button type="button" className="qv-chip qv-note-failure" onClick={retryPersistence}>
            <AppIcon name="error" size={14} />
            <span className="qv-truncate">{t('notes.save_failed')}</span>
          </button>
        )}
        <TooltipIconButton
          label={t(isReading ? 'notes.view_editing' : 'notes.view_reading')}
          icon={isReading ? 'edit' : 'eye'}
          onClick={() => setIsReading(!isReading)}
        />
        <TooltipIconButton
          label={t(note.pinnedAt ? 'notes.unpin' : 'notes.pin')}
          icon="pin"
          aria-pressed={note.pinnedAt !== null}
          onClick={() => togglePin(note.id)}
        />
        <NoteMenuButton note={note} />
      </div>
      <article className="qv-note-sheet">
        <p className="qv-note-date">{formatNoteTime(note.updatedAt)}</p>
        <NoteTitleField note={note} onEnter={() => editor.current?.focus()} />
        {isReading ? (
          <MarkdownContent
            content={withoutCaptureMarker(note.body)}
            fontSize={NOTE_FONT_SIZE}
            codeActions="portable"
            isGradual
          />
        ) : (
          <NoteBody note={note} editor={editor} />
        )}
      </article>
    </section>
  );
}

function findInList({ id }: Note): HTMLElement | undefined {
  const entries = document.querySelectorAll<HTMLElement>('[data-note-id]');
  return [...entries].find((entry) => entry.dataset.noteId === id && entry.checkVisibility());
}

/** The text of a note. Saves each change, but never overwrites a change that was made elsewhere in the meantime. */
function NoteBody({ note, editor }: { note: Note; editor: RefObject<EditorView | null> }) {
  const { t } = useLocale();
  const { commitBodyRevision, updateBody } = useNotesStore.getState();
  const revision = useRef(note.bodyRevision);
  const [text, setText] = useState(note.body);
  const [conflict, setConflict] = useState<Note | null>(null);

  function change(body: string) {
    setText(body);
    const result = commitBodyRevision(note.id, body, revision.current);
    if (result.status === 'accepted') revision.current = result.note.bodyRevision;
    if (result.status === 'conflict') setConflict(result.note);
  }
  return (
    <>
      <NoteTextEditor
        ref={editor}
        text={text}
        onChange={change}
        // If the note has replaced the list, the button that leads back gets the focus.
        onEscape={() => (findInList(note) ?? document.querySelector<HTMLElement>('.qv-note-back'))?.focus()}
      />
      <ConfirmDialog
        isOpen={conflict !== null}
        title={t('notes.conflict_title')}
        message={t('notes.conflict_message')}
        confirmLabel={t('notes.conflict_reload')}
        cancelLabel={t('notes.conflict_keep')}
        onConfirm={() => {
          if (!conflict) return;
          revision.current = conflict.bodyRevision;
          setText(conflict.body);
          setConflict(null);
        }}
        onCancel={() => {
          updateBody(note.id, text);
          revision.current = useNotesStore.getState().notes.find(({ id }) => id === note.id)?.bodyRevision ?? 0;
          setConflict(null);
        }}
      />
    </>
  );
}

const TITLE_FAULTS: Partial<Record<RenameResult, LabelKey>> = {
  empty: 'notes.title_required',
  invalid: 'notes.title_not_allowed',
};

function NoteTitleField({ note, onEnter }: { note: Note; onEnter: () => void }) {
  const { t } = useLocale();
  const field = useRef<HTMLTextAreaElement>(null);
  const [title, setTitle] = useState(note.title);
  const [savedTitle, setSavedTitle] = useState(note.title);
  const [fault, setFault] = useState<LabelKey | null>(null);
  const isNew = useNotesStore((state) => state.pendingTitleFocusId === note.id);
  useEffect(() => {
    if (!isNew) return;
    field.current?.select();
    useNotesStore.getState().consumePendingTitleFocus(note.id);
  }, [isNew, note.id]);
  if (note.title !== savedTitle) {
    setSavedTitle(note.title);
    // The note was renamed elsewhere, for example to add a number. A title that is being typed stays.
    if (title === savedTitle) setTitle(note.title);
  }

  function save() {
    const found = TITLE_FAULTS[keepTypedTitle(note, title)] ?? null;
    setFault(found);
    if (!found) setTitle(useNotesStore.getState().notes.find(({ id }) => id === note.id)?.title ?? title);
  }
  useSaveOnLeave(() => {
    if (title !== note.title) keepTypedTitle(note, title);
  });
  return (
    <>
      {/* A title has a single line, but a long one wraps here, so that all of it can be read. */}
      <textarea
        ref={field}
        rows={1}
        className="qv-note-title"
        dir="auto"
        value={title}
        aria-label={t('notes.rename_label')}
        aria-invalid={fault ? true : undefined}
        placeholder={t('notes.default_title')}
        onChange={(event) => {
          setTitle(event.target.value.replace(/\s*\n\s*/g, ' '));
          setFault(null);
        }}
        onBlur={save}
        onKeyDown={(event) => {
          if (event.key !== 'Enter' || event.nativeEvent.isComposing) return;
          event.preventDefault();
          onEnter();
        }}
      />
      {fault && (
        <p className="qv-field-error" role="alert">
          {t(fault)}
        </p>
      )}
    </>
  );
}

type Format = [label: LabelKey, icon: AppIconName, apply: (view: EditorView) => void];

const FORMATS: readonly (readonly Format[])[] = [
  [
    ['notes.format.bold', 'bold', (view) => toggleInlineMark(view, '**')],
    ['notes.format.italic', 'italic', (view) => toggleInlineMark(view, '*')],
  ],
  [
    ['notes.format.bulleted_list', 'list', (view) => toggleLineMark(view, '- ')],
    ['notes.format.checklist', 'checklist', (view) => toggleLineMark(view, '- [ ] ')],
  ],
  [
    ['notes.format.block_quote', 'quote', (view) => toggleLineMark(view, '> ')],
    ['notes.format.link', 'link', insertLink],
    ['notes.format.table', 'table', insertTable],
  ],
];
const LINE_FORMATS: readonly [label: LabelKey, mark: string][] = [
  ['notes.format.title', '# '],
  ['notes.format.heading', '## '],
  ['notes.format.subheading', '### '],
  ['notes.format.body', ''],
  ['notes.format.numbered_list', '1. '],
];

function FormatTools({ editor, isHidden }: { editor: () => EditorView | null; isHidden: boolean }) {
  const { t } = useLocale();
  const { anchor, close, menuButton } = useMenuButton();
  const apply = (format: (view: EditorView) => void) => {
    const view = editor();
    if (view) format(view);
  };
  if (isHidden) return <div className="qv-notes-tools" />;
  return (
    <div role="toolbar" className="qv-notes-tools" aria-label={t('notes.formatting')}>
      <TooltipIconButton label={t('notes.menu.text_format')} icon="text" {...menuButton} />
      {FORMATS.map((group, index) => [
        index > 0 && <hr key={`before ${group[0]?.[0]}`} />,
        ...group.map(([label, icon, format]) => (
          <TooltipIconButton key={label} label={t(label)} icon={icon} onClick={() => apply(format)} />
        )),
      ])}
      {anchor && (
        <PopoverMenu anchorEl={anchor} minWidth={190} onClose={close}>
          {LINE_FORMATS.map(([label, mark]) => (
            <PopoverMenuItem
              key={label}
              label={t(label)}
              onClick={() => {
                close();
                apply((view) => toggleLineMark(view, mark));
              }}
            />
          ))}
        </PopoverMenu>
      )}
    </div>
  );
}

function formatNoteTime(iso: string): string {
  const form = { month: 'long', day: 'numeric', hour: '2-digit', minute: '2-digit' } as const;
  return new Intl.DateTimeFormat(getLocale(), form).format(Date.parse(iso));
}
