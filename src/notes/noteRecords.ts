export const INBOX_FOLDER_ID = 'inbox';

export type NoteViewMode = 'grid' | 'list';
export type NoteSortMode = 'updated-desc' | 'title' | 'created';

export interface NoteFolder {
  id: string;
  /** Null at the top level, and always for the inbox. */
  parentId: string | null;
  name: string;
  kind: 'inbox' | 'custom';
  viewMode: NoteViewMode;
  sortMode: NoteSortMode;
  createdAt: string;
  updatedAt: string;
}

export interface Note {
  id: string;
  folderId: string;
  title: string;
  /** Manual once the user has renamed the note. */
  titleState: 'automatic' | 'manual';
  /** Markdown. */
  body: string;
  /** Counts the accepted changes of the body. */
  bodyRevision: number;
  createdAt: string;
  updatedAt: string;
  pinnedAt: string | null;
  /** Set while the note is among the recently deleted ones. */
  deletedAt: string | null;
}

export interface NotesContent {
  /** The inbox comes first. */
  folders: NoteFolder[];
  notes: Note[];
}

export type NotesSnapshot = NotesContent & { version: 2 };

type Fields = Record<string, unknown>;

const isFields = (value: unknown): value is Fields => typeof value === 'object' && value !== null;
const isText = (value: unknown): value is string => typeof value === 'string';
const isFilled = (value: unknown): value is string => isText(value) && value !== '';

export const isNoteViewMode = (value: unknown): value is NoteViewMode => value === 'grid' || value === 'list';
export const isNoteSortMode = (value: unknown): value is NoteSortMode =>
  value === 'updated-desc' || value === 'title' || value === 'created';

export const isRevision = (value: unknown): value is number => Number.isSafeInteger(value) && (value as number) >= 0;

/** Checks only the fields that can't be repaired. */
export function isReadableNote(
  value: unknown,
): value is Fields & Pick<Note, 'id' | 'body' | 'createdAt' | 'updatedAt'> {
  return (
    isFields(value) && isFilled(value.id) && isText(value.body) && isText(value.createdAt) && isText(value.updatedAt)
  );
}

/** Accepts a missing `parentId`, which can be repaired. */
export function isReadableFolder(value: unknown): value is NoteFolder {
  return (
    isFields(value) &&
    isFilled(value.id) &&
    isText(value.name) &&
    value.name.trim() !== '' &&
    (value.kind === 'inbox' || value.kind === 'custom') &&
    isNoteViewMode(value.viewMode) &&
    isNoteSortMode(value.sortMode) &&
    isText(value.createdAt) &&
    isText(value.updatedAt) &&
    (value.parentId === undefined || value.parentId === null || isText(value.parentId))
  );
}

export function newInbox(now: string): NoteFolder {
  const look = { viewMode: 'grid', sortMode: 'updated-desc' } as const;
  return { id: INBOX_FOLDER_ID, parentId: null, name: 'Inbox', kind: 'inbox', ...look, createdAt: now, updatedAt: now };
}
