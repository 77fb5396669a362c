import { type AccountStorageScope, accountStorageKey, getBrowserStorage } from '../foundation/account/accountStorage';
import { canMoveFolder, folderDescendants, moveFolderNotes } from './noteFolders';
import {
  INBOX_FOLDER_ID,
  isNoteSortMode,
  isNoteViewMode,
  isReadableFolder,
  isReadableNote,
  isRevision,
  type Note,
  type NoteFolder,
  type NotesContent,
  type NotesSnapshot,
} from './noteRecords';
import { migrateFirstNotes, normalizeNotesSnapshot, parseNotesSnapshot } from './noteSnapshot';
import { normalizeNoteTitle } from './noteTitleRules';
import { keepSnapshotCopy, readLaterCopy } from './snapshotCopies';

const SNAPSHOT_KEY = 'qv.notes.v2';
const RECOVERY_KEY = 'qv.notes.v2.recovery';
const FIRST_FORMAT_KEY = 'qv.notes.v1';
const SNAPSHOT_NUMBER_KEY = 'qv.notes.v2.number';

type FolderPreferences = Pick<NoteFolder, 'viewMode' | 'sortMode' | 'updatedAt'>;

/**
 * The notes of one account, on this machine alone. Each call reads what is stored, changes it and writes it back without a
 * wait in between. Notes and folders that break the rules are left out.
 */
export class NotesRepository {
  constructor(
    private readonly scope: AccountStorageScope,
    private readonly storage: Storage | null = getBrowserStorage(),
  ) {}

  /** `isStored` is false for content that there is no room for right now. */
  async load(): Promise<{ content: NotesContent; isStored: boolean }> {
    const lost = await readLaterCopy(this.keyOf(SNAPSHOT_KEY), this.snapshotNumber());
    try {
      if (lost) this.storeSnapshot(lost.text, lost.number);
    } catch (error) {
      console.error('[notes] What was not on the disk could not be stored again:', error);
      return { content: parseNotesSnapshot(lost?.text ?? ''), isStored: false };
    }
    return { content: this.read(), isStored: true };
  }

  /** The only way to write over notes that can't be read; their text is kept beside them. */
  async replace(content: NotesContent): Promise<void> {
    this.keepUnreadable();
    this.write(normalizeNotesSnapshot(content));
  }

  async list(folderId?: string): Promise<Note[]> {
    const { notes } = this.read();
    return folderId === undefined ? notes : notes.filter((note) => note.folderId === folderId);
  }

  async upsert(note: Note): Promise<void> {
    this.change(({ folders, notes }) => {
      if (!isWritableNote(note)) return null;
      const isKnown = folders.some(({ id }) => id === note.folderId);
      const placed = isKnown ? note : { ...note, folderId: INBOX_FOLDER_ID };
      return { folders, notes: [...notes.filter(({ id }) => id !== note.id), placed] };
    });
  }

  async remove(noteId: string): Promise<void> {
    this.change(({ folders, notes }) => ({ folders, notes: notes.filter(({ id }) => id !== noteId) }));
  }

  async createFolder(folder: NoteFolder): Promise<void> {
    this.change(({ folders, notes }) => {
      const isCustom = isReadableFolder(folder) && folder.kind === 'custom' && folder.id !== INBOX_FOLDER_ID;
      const hasParent = folder.parentId === null || folders.some(({ id }) => id === folder.parentId);
      const isNew = !folders.some(({ id }) => id === folder.id);
      return isCustom && hasParent && isNew ? { folders: [...folders, folder], notes } : null;
    });
  }

  async renameFolder(id: string, name: string, updatedAt: string): Promise<void> {
    const trimmed = name.trim();
    if (id !== INBOX_FOLDER_ID && trimmed) this.changeFolder(id, { name: trimmed, updatedAt });
  }

  async moveFolder(id: string, parentId: string | null, updatedAt: string): Promise<void> {
    if (canMoveFolder(this.read().folders, id, parentId)) this.changeFolder(id, { parentId, updatedAt });
  }

  async removeFolder(id: string): Promise<void> {
    this.change(({ folders, notes }) => {
      const isCustom = folders.some((folder) => folder.id === id && folder.kind === 'custom');
      if (!isCustom || folderDescendants(folders, id).length > 0) return null;
      return {
        folders: folders.filter((folder) => folder.id !== id),
        notes: moveFolderNotes(notes, id, INBOX_FOLDER_ID),
      };
    });
  }

  async updateFolderPreferences(id: string, { viewMode, sortMode, updatedAt }: FolderPreferences): Promise<void> {
    if (isNoteViewMode(viewMode) && isNoteSortMode(sortMode)) this.changeFolder(id, { viewMode, sortMode, updatedAt });
  }

  private changeFolder(id: string, change: Partial<NoteFolder>): void {
    this.change(({ folders, notes }) => ({
      folders: folders.map((folder) => (folder.id === id ? { ...folder, ...change } : folder)),
      notes,
    }));
  }

  /** Null: nothing changes. */
  private change(change: (content: NotesContent) => NotesContent | null): void {
    const changed = change(this.read());
    if (changed) this.write({ version: 2, ...changed });
  }

  private read(): NotesSnapshot {
    const stored = this.stored(SNAPSHOT_KEY);
    if (stored) return parseNotesSnapshot(stored);
    const first = this.stored(FIRST_FORMAT_KEY);
    const snapshot = first ? migrateFirstNotes(first) : normalizeNotesSnapshot({ folders: [], notes: [] });
    this.write(snapshot);
    return snapshot;
  }

  private write(snapshot: NotesSnapshot): void {
    const text = JSON.stringify(snapshot);
    const number = this.snapshotNumber() + 1;
    this.storeSnapshot(text, number);
    void keepSnapshotCopy({ id: this.keyOf(SNAPSHOT_KEY), number, text });
  }

  /** The number comes second: should only the first reach the disk, the copy is taken for later and says the same. */
  private storeSnapshot(text: string, number: number): void {
    this.store(SNAPSHOT_KEY, text);
    this.store(SNAPSHOT_NUMBER_KEY, String(number));
  }

  private snapshotNumber(): number {
    return Number(this.stored(SNAPSHOT_NUMBER_KEY)) || 0;
  }

  private keepUnreadable(): void {
    const stored = this.stored(SNAPSHOT_KEY);
    if (!stored) return;
    try {
      parseNotesSnapshot(stored);
    } catch {
      let key = RECOVERY_KEY;
      for (let number = 2; ![null, stored].includes(this.stored(key)); number += 1) key = `${RECOVERY_KEY}.${number}`;
      this.store(key, stored);
    }
  }

  private keyOf(key: string): string {
    return accountStorageKey(key, this.scope);
  }

  private stored(key: string): string | null {
    return this.storage?.getItem(this.keyOf(key)) ?? null;
  }

  private store(key: string, value: string): void {
    try {
      if (!this.storage) throw new Error('The page has no storage');
      this.storage.setItem(this.keyOf(key), value);
    } catch (cause) {
      throw new Error('Notes persistence failed', { cause });
    }
  }
}

function isWritableNote(note: Note): boolean {
  return (
    isReadableNote(note) &&
    typeof note.folderId === 'string' &&
    typeof note.title === 'string' &&
    note.title === normalizeNoteTitle(note.title) &&
    ['automatic', 'manual', 'pending'].includes(note.titleState) &&
    isRevision(note.bodyRevision) &&
    [note.pinnedAt, note.deletedAt].every((time) => time === null || typeof time === 'string')
  );
}
