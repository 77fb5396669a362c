/*
 * Chooses and orders the notes that a list shows. `shownNotes` hands its state to
 * `notesInCollection`, which filters by the selected collection and sorts with `sortNotes`, except
 * that deleted notes go by their time of deletion. The given arrays stay unchanged, and the one
 * thing kept between calls is the cache of snippets.
 */
import { compareTexts } from '../foundation/text/compareTexts';
import { extractNoteFirstTextLine } from '../foundation/text/noteTitles';
import type { Note, NoteFolder, NoteSortMode } from './noteRecords';
import type { NoteCollection, NotesState } from './notesState';

/** 30 days. */
const NOTE_PURGE_AGE_MS = 720 * 60 * 60 * 1000;

const titles = new Intl.Collator(undefined, { sensitivity: 'base' });

/** Pinned notes come first. */
export function sortNotes(notes: readonly Note[], mode: NoteSortMode): Note[] {
  // The arguments are swapped to get descending order. Null becomes '', which sorts before any
  // time, so here it lands last, as unpinned notes do.
  const newerFirst = (a: string | null, b: string | null) => compareTexts(b ?? '', a ?? '');
  const compare: Record<NoteSortMode, (a: Note, b: Note) => number> = {
    title: (a, b) => titles.compare(a.title.trim(), b.title.trim()),
    created: (a, b) => newerFirst(a.createdAt, b.createdAt),
    'updated-desc': (a, b) => newerFirst(a.updatedAt, b.updatedAt),
  };
  // `sort` works in place, hence the copy. The id settles ties, so the order of equal notes
  // doesn't depend on the input.
  return [...notes].sort(
    (a, b) => newerFirst(a.pinnedAt, b.pinnedAt) || compare[mode](a, b) || compareTexts(a.id, b.id),
  );
}

export function notesInCollection(
  notes: readonly Note[],
  collection: NoteCollection,
  folders: readonly NoteFolder[],
  allSortMode: NoteSortMode,
): Note[] {
  const live = notes.filter(({ deletedAt }) => !deletedAt);
  switch (collection.kind) {
    case 'all':
      return sortNotes(live, allSortMode);
    case 'folder': {
      const { folderId } = collection;
      const mode = folders.find(({ id }) => id === folderId)?.sortMode ?? 'updated-desc';
      const inFolder = live.filter((note) => note.folderId === folderId);
      return sortNotes(inFolder, mode);
    }
    case 'recently-deleted':
      return notes
        .filter(({ deletedAt }) => deletedAt)
        .sort((a, b) => compareTexts(b.deletedAt ?? '', a.deletedAt ?? '') || compareTexts(a.id, b.id));
  }
}

/** Returns the notes in the list. */
export function shownNotes({ notes, selectedCollection, folders, allSortMode }: NotesState): Note[] {
  return notesInCollection(notes, selectedCollection, folders, allSortMode);
}

/**
 * Keyed by the note object, not its id. An edit has to create a new object, or the old snippet
 * stays.
 */
const snippets = new WeakMap<Note, string>();

export function noteSnippet(note: Note): string {
  let snippet = snippets.get(note);
  if (snippet === undefined) {
    snippet = extractNoteFirstTextLine(note.body);
    snippets.set(note, snippet);
  }
  return snippet;
}

/** Whether the note was deleted at least 30 days ago, and is due to be removed permanently. */
export function isNotePurgeable({ deletedAt }: Note, now: number): boolean {
  // An unreadable time gives NaN, which fails the comparison, so such a note is kept.
  return deletedAt !== null && now - Date.parse(deletedAt) >= NOTE_PURGE_AGE_MS;
}

export function liveTitles(notes: readonly Note[], folderId: string): string[] {
  return notes.filter((note) => note.folderId === folderId && !note.deletedAt).map(({ title }) => title);
}
