/*
 * Turns stored JSON into a version 2 snapshot. `parseNotesSnapshot` and `migrateFirstNotes` throw
 * if the text or its version doesn't fit, and otherwise hand over to `normalizeNotesSnapshot`,
 * which repairs or drops single entries. It settles the folders first, because the notes are
 * checked against their ids.
 */
import { nowIso } from '../foundation/ids';
import { effectiveFolderParent } from './noteFolders';
import {
  INBOX_FOLDER_ID,
  isReadableFolder,
  isReadableNote,
  isRevision,
  type Note,
  type NoteFolder,
  type NotesSnapshot,
  newInbox,
} from './noteRecords';
import { resolveNoteTitle } from './noteTitleRules';

/**
 * Repairs folders and notes if possible, and drops the rest. Keeps unknown fields, which a later version may have
 * added.
 */
export function normalizeNotesSnapshot({ folders, notes }: { folders: unknown; notes: unknown }): NotesSnapshot {
  const now = nowIso();
  const stored = listOf(folders).filter(isReadableFolder);
  const inbox = stored.find(({ id, kind }) => id === INBOX_FOLDER_ID && kind === 'inbox') ?? newInbox(now);
  // A custom folder with the id of the inbox is dropped, so ids stay unique and there is exactly
  // one inbox.
  const custom = firstOfEachId(stored.filter(({ id, kind }) => id !== INBOX_FOLDER_ID && kind === 'custom'));
  // The list is finished before any parent is checked, because `effectiveFolderParent` needs all
  // folders and memoizes its tree for this very array.
  const all: NoteFolder[] = [
    { ...inbox, parentId: null, name: 'Inbox' },
    ...custom.map((folder) => ({ ...folder, parentId: folder.parentId ?? null })),
  ];
  const folderIds = new Set(all.map(({ id }) => id));
  return {
    version: 2,
    folders: all.map((folder) => ({
      ...folder,
      parentId: effectiveFolderParent(folder, all),
      createdAt: timeOr(now, folder.createdAt, folder.updatedAt),
      updatedAt: timeOr(now, folder.updatedAt, folder.createdAt),
    })),
    notes: firstOfEachId(listOf(notes).filter(isReadableNote)).map((note): Note => {
      const { body, folderId, bodyRevision, pinnedAt, deletedAt, createdAt, updatedAt } = note;
      // The stored fields are spread first, so that the repaired ones replace them. If `createdAt`
      // is unreadable but `updatedAt` is valid, both get the value of `updatedAt`. The current
      // time is used only if both are unreadable.
      return {
        ...note,
        ...resolveNoteTitle(body, note.title, note.titleState),
        bodyRevision: isRevision(bodyRevision) ? bodyRevision : 0,
        folderId: typeof folderId === 'string' && folderIds.has(folderId) ? folderId : INBOX_FOLDER_ID,
        createdAt: timeOr(now, createdAt, updatedAt),
        updatedAt: timeOr(now, updatedAt, createdAt),
        pinnedAt: typeof pinnedAt === 'string' ? timeOr(now, pinnedAt) : null,
        // An unreadable time becomes the current one, so that the user has 30 days to see the note before it is
        // removed.
        deletedAt: typeof deletedAt === 'string' ? timeOr(now, deletedAt) : null,
      };
    }),
  };
}

/** Converts the first storage format, which had notes but no folders. */
export function migrateFirstNotes(text: string): NotesSnapshot {
  const source = parseObject(text);
  if (source?.version !== 1 || !Array.isArray(source.notes)) throw new Error('Notes migration source is unreadable');
  // Spread over each note below. The null title isn't a string, so `resolveNoteTitle` takes a new
  // one from the body.
  const plain = { title: null, bodyRevision: 0, folderId: INBOX_FOLDER_ID, pinnedAt: null, deletedAt: null };
  const notes = source.notes.filter(isReadableNote).map((note) => ({ ...note, ...plain }));
  return normalizeNotesSnapshot({ folders: [], notes });
}

export function parseNotesSnapshot(text: string): NotesSnapshot {
  const source = parseObject(text);
  if (source?.version === 2) return normalizeNotesSnapshot({ folders: source.folders, notes: source.notes });
  // The cause distinguishes an unknown version from text that isn't a JSON object.
  const cause = source ? new Error('Unsupported Notes snapshot version') : undefined;
  throw new Error('Notes snapshot is unreadable', { cause });
}

function parseObject(text: string): Record<string, unknown> | null {
  try {
    const value: unknown = JSON.parse(text);
    return typeof value === 'object' && value !== null ? (value as Record<string, unknown>) : null;
  } catch {
    return null;
  }
}

/** Returns the first valid time. */
const timeOr = (fallback: string, ...texts: string[]) =>
  texts.find((text) => !Number.isNaN(Date.parse(text))) ?? fallback;

/**
 * Anything but an array counts as empty, so missing folders still leave the inbox.
 */
const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

/**
 * The first entry wins and the order stays: ids a, b, a give the first a, then b.
 */
function firstOfEachId<Item extends { id: string }>(items: Item[]): Item[] {
  const byId = new Map<string, Item>();
  for (const item of items) if (!byId.has(item.id)) byId.set(item.id, item);
  return [...byId.values()];
}
