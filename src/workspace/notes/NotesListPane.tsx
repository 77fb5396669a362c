import { type CSSProperties, memo, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { stripMarkdownInline } from '../../foundation/text/noteTitles';
import { useLocale } from '../../i18n/localeStore';
import type { LabelKey } from '../../i18n/translate';
import { Button } from '../../kit/Button';
import { AppIcon } from '../../kit/icons/AppIcon';
import { EmptyState } from '../../kit/lists/EmptyState';
import { LoadFailure } from '../../kit/lists/LoadFailure';
import { WindowedRows } from '../../kit/lists/WindowedRows';
import { PopoverMenu } from '../../kit/menus/PopoverMenu';
import { PopoverMenuItem } from '../../kit/menus/PopoverMenuItem';
import { useMenuButton } from '../../kit/menus/useMenuButton';
import { SegmentedControl } from '../../kit/SegmentedControl';
import { TooltipIconButton } from '../../kit/tooltips/TooltipIconButton';
import { noteSnippet } from '../../notes/noteCollections';
import type { Note, NoteSortMode } from '../../notes/noteRecords';
import { useNotesStore } from '../../notes/notesStore';
import { formatListTime } from '../pages/formatListTime';
import { FoldersButton } from './FoldersButton';
import { groupNotes } from './groupNotes';
import { NoteMenuButton } from './NoteMenuButton';
import { useSaveFailure } from './useSaveFailure';
import { folderLabel, useShownCollection, useShownNotes } from './useShownNotes';

const SORT_LABELS: Record<NoteSortMode, LabelKey> = {
  'updated-desc': 'notes.sort_updated',
  created: 'notes.sort_created',
  title: 'notes.sort_title',
};

export function NotesListPane() {
  const { t } = useLocale();
  const notes = useShownNotes();
  const { title, showsAllFolders, folderId, isDeleted, viewMode, sortMode } = useShownCollection();
  const isLoaded = useNotesStore((state) => state.hydrated);
  const hasLoadFailed = useNotesStore((state) => !state.hydrated && state.persistenceError);
  const isList = viewMode === 'list';
  const { createNote, setCollectionViewMode } = useNotesStore.getState();
  const create = () => createNote(t('notes.default_title'));
  const isSearching = useNotesStore((state) => state.searchQuery.trim() !== '');
  /** Whether the empty list itself has a button for a new note. */
  const isOffered = isLoaded && notes.length === 0 && folderId === null && !isSearching;
  const head = useRef<HTMLDivElement>(null);
  function changeView(mode: typeof viewMode) {
    setCollectionViewMode(folderId, mode);
    // Each view has its own switch, and the focused one has just disappeared.
    requestAnimationFrame(() => head.current?.querySelector<HTMLElement>('[data-view-switch], :checked')?.focus());
  }
  return (
    <section className={isList ? 'qv-notes-pane qv-notes-list-pane' : 'qv-notes-pane'} aria-label={title}>
      <div ref={head} className="qv-notes-head">
        <FoldersButton />
        <h2 className="qv-section-title qv-truncate">{title}</h2>
        <span className="qv-notes-count">{isList ? notes.length : t('notes.note_count', { count: notes.length })}</span>
        {!isDeleted && (
          <>
            <SortButton folderId={folderId} sortMode={sortMode} isSmall={isList} />
            {isList ? (
              <>
                <TooltipIconButton
                  label={t('notes.view_grid')}
                  icon="grid"
                  data-view-switch
                  onClick={() => changeView('grid')}
                />
                <TooltipIconButton label={t('notes.new')} icon="compose" onClick={create} />
              </>
            ) : (
              <>
                <SegmentedControl
                  ariaLabel={t('notes.global_views')}
                  value={viewMode}
                  onChange={changeView}
                  segments={[
                    { value: 'grid', icon: 'grid', label: t('notes.view_grid') },
                    { value: 'list', icon: 'list', label: t('notes.view_list') },
                  ]}
                />
                {!isOffered && (
                  <Button variant="primary" icon="plus" onClick={create}>
                    {t('notes.new')}
                  </Button>
                )}
              </>
            )}
          </>
        )}
      </div>
      {/* Because of the `key`, another collection opens at its top. */}
      <div key={folderId ?? title} className="qv-notes-scroll">
        <SaveFailure />
        {hasLoadFailed && <LoadFailure onRetry={useNotesStore.getState().hydrate} />}
        {isDeleted && (
          <p className="qv-notice">
            <AppIcon name="info" size={15} />
            {t('notes.recently_deleted_notice')}
          </p>
        )}
        {isLoaded && notes.length === 0 && (
          <NothingHere isFolder={folderId !== null} isDeleted={isDeleted} onCreate={create} />
        )}
        {(isDeleted ? [{ title: '', notes }] : groupNotes(notes, sortMode)).map((group) => (
          <div key={group.title}>
            {group.title && <h3 className="qv-group-title qv-notes-group">{group.title}</h3>}
            {isList ? (
              <NoteRows notes={group.notes} />
            ) : (
              <NoteCards notes={group.notes} showsFolder={showsAllFolders} />
            )}
          </div>
        ))}
      </div>
    </section>
  );
}

/** Stays visible until everything is stored. */
function SaveFailure() {
  const { t } = useLocale();
  const hasFailed = useSaveFailure();
  return (
    hasFailed && (
      <button
        type="button"
        className="qv-notice qv-notice--danger qv-notes-failure"
        onClick={() => useNotesStore.getState().retryPersistence()}
      >
        <AppIcon name="error" size={15} />
        {t('notes.save_failed')}
      </button>
    )
  );
}

interface SortButtonProps {
  folderId: string | null;
  sortMode: NoteSortMode;
  isSmall: boolean;
}

function SortButton({ folderId, sortMode, isSmall }: SortButtonProps) {
  const { t } = useLocale();
  const { anchor, close, menuButton } = useMenuButton();
  return (
    <>
      {isSmall ? (
        <TooltipIconButton label={t('notes.sort')} icon="sort" {...menuButton} />
      ) : (
        <button
          type="button"
          className="qv-chip qv-notes-sort"
          aria-label={`${t('notes.sort')}: ${t(SORT_LABELS[sortMode])}`}
          {...menuButton}
        >
          <AppIcon name="sort" size={14} />
          <span>{t(SORT_LABELS[sortMode])}</span>
          <AppIcon name="chevronDown" size={12} />
        </button>
      )}
      {anchor && (
        <PopoverMenu anchorEl={anchor} align="end" minWidth={180} onClose={close}>
          {(Object.keys(SORT_LABELS) as NoteSortMode[]).map((mode) => (
            <PopoverMenuItem
              key={mode}
              label={t(SORT_LABELS[mode])}
              checked={mode === sortMode}
              onClick={() => {
                close();
                useNotesStore.getState().setCollectionSortMode(folderId, mode);
              }}
            />
          ))}
        </PopoverMenu>
      )}
    </>
  );
}

interface NothingHereProps {
  isFolder: boolean;
  isDeleted: boolean;
  onCreate: () => void;
}

function NothingHere({ isFolder, isDeleted, onCreate }: NothingHereProps) {
  const { t } = useLocale();
  const isSearching = useNotesStore((state) => state.searchQuery.trim() !== '');
  if (isSearching) return <EmptyState icon="search" title={t('notes.search_empty')} />;
  if (isDeleted) return <EmptyState icon="trash" title={t('notes.no_notes')} />;
  if (isFolder) {
    return <EmptyState icon="folder" title={t('notes.folder_empty_title')} subtitle={t('notes.folder_empty_hint')} />;
  }
  return (
    <EmptyState icon="notes" title={t('notes.empty_title')} subtitle={t('notes.empty_hint')}>
      <Button variant="primary" icon="plus" onClick={onCreate}>
        {t('notes.new')}
      </Button>
    </EmptyState>
  );
}

const SCROLLER = '.qv-notes-scroll';
const ROW_HEIGHT = 54;
/** Both include the gap of the grid, and must match the stylesheet. */
const CARD_HEIGHT = 168 + 12;
const NARROWEST_CARD = 204 + 12;

function NoteRows({ notes }: { notes: readonly Note[] }) {
  const startsAt = useStartIndex(notes);
  return (
    <WindowedRows items={notes} rowHeight={ROW_HEIGHT} scroller={SCROLLER} startsAt={startsAt}>
      {(note) => <NoteRow key={note.id} note={note} />}
    </WindowedRows>
  );
}

function NoteCards({ notes, showsFolder }: { notes: readonly Note[]; showsFolder: boolean }) {
  const grid = useRef<HTMLDivElement>(null);
  const [columns, setColumns] = useState(0);
  useLayoutEffect(() => {
    const element = grid.current;
    if (!element) return;
    const measure = () => setColumns(Math.max(1, Math.floor((element.clientWidth + 12 - 16) / NARROWEST_CARD)));
    measure();
    const size = new ResizeObserver(measure);
    size.observe(element);
    return () => size.disconnect();
  }, []);
  const startsAt = useStartIndex(notes);
  const rows = useMemo(() => {
    const count = columns && Math.ceil(notes.length / columns);
    return Array.from({ length: count }, (_, row) => notes.slice(row * columns, (row + 1) * columns));
  }, [notes, columns]);
  return (
    <div ref={grid} className="qv-note-grid">
      {columns > 0 && (
        <WindowedRows
          items={rows}
          rowHeight={CARD_HEIGHT}
          scroller={SCROLLER}
          startsAt={startsAt < 0 ? startsAt : Math.floor(startsAt / columns)}
        >
          {(row) => (
            <div key={row[0]?.id} className="qv-note-grid-row" style={{ '--columns': columns } as CSSProperties}>
              {row.map((note) => (
                <NoteCard key={note.id} note={note} showsFolder={showsFolder} />
              ))}
            </div>
          )}
        </WindowedRows>
      )}
    </div>
  );
}

/** Returns the index of the selected note, so that users who come back from a note find it in the list. */
function useStartIndex(notes: readonly Note[]): number {
  const selectedId = useNotesStore((state) => state.selectedId);
  return notes.findIndex(({ id }) => id === selectedId);
}

function NoteCard({ note, showsFolder }: { note: Note; showsFolder: boolean }) {
  const { t } = useLocale();
  const folder = useNotesStore((state) => state.folders.find(({ id }) => id === note.folderId));
  const text = bodyWithoutTitle(note);
  const open = () => useNotesStore.getState().openNote(note.id, true);
  return (
    <div className="qv-note-card">
      <button
        type="button"
        className="qv-note-card-open"
        data-note-id={note.id}
        disabled={note.deletedAt !== null}
        onClick={open}
      >
        <span className="qv-note-card-title" dir="auto">
          {note.title || t('notes.untitled')}
        </span>
        <span className="qv-note-card-text" dir="auto">
          {text || t('notes.no_text')}
        </span>
        <span className="qv-note-card-meta">
          {formatListTime(note.deletedAt ?? note.updatedAt)}
          {showsFolder && folder && ` · ${folderLabel(folder, t('notes.inbox'))}`}
        </span>
      </button>
      <NoteMenuButton note={note} />
    </div>
  );
}

const NoteRow = memo(function NoteRow({ note }: { note: Note }) {
  const { t } = useLocale();
  const isSelected = useNotesStore((state) => state.selectedId === note.id);
  return (
    <button
      type="button"
      className="qv-note-row"
      data-note-id={note.id}
      aria-current={isSelected || undefined}
      onClick={() => useNotesStore.getState().selectNote(note.id)}
    >
      <span className="qv-note-row-title qv-truncate" dir="auto">
        {note.title || t('notes.untitled')}
      </span>
      <span className="qv-note-row-text qv-truncate">
        <time dateTime={note.updatedAt}>{formatListTime(note.updatedAt)}</time>
        <bdi>{bodyWithoutTitle(note).split('\n', 1)[0] || t('notes.no_text')}</bdi>
      </span>
    </button>
  );
});

const PREVIEW_CHARS = 600;

/** Returns the beginning of a note as plain text, without its first line if that is the title. */
function bodyWithoutTitle(note: Note): string {
  const lines = note.body
    .slice(0, PREVIEW_CHARS)
    .replace(/<!--[\s\S]*?(?:-->|$)/g, '')
    .split('\n')
    .map((line) => stripMarkdownInline(line.replace(/^\s*[-*+] \[[ x]\]\s+/i, '').trim()))
    .filter((line) => line.trim());
  return (lines[0] === note.title ? lines.slice(1) : lines).join('\n') || (lines.length > 1 ? noteSnippet(note) : '');
}
