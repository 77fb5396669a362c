import type { Note, NoteFolder, NoteSortMode, NoteViewMode } from './noteRecords';
import type { NotesRepository } from './notesRepository';

export type NoteCollection = { kind: 'all' } | { kind: 'recently-deleted' } | { kind: 'folder'; folderId: string };

export const ALL_NOTES_COLLECTION: NoteCollection = { kind: 'all' };

export interface NotesState {
  notes: Note[];
  folders: NoteFolder[];
  selectedCollection: NoteCollection;
  allViewMode: NoteViewMode;
  allSortMode: NoteSortMode;
  /** `selectedId` is the highlighted note, and `openedNoteId` the one in the editor. */
  selectedId: string | null;
  openedNoteId: string | null;
  /** Views that replace the list of notes. */
  graphOpen: boolean;
  canvasSurfaceOpen: boolean;
  /**
   * `pendingNewNoteOpenId` is a new note that the page still has to open, `pendingTitleFocusId` one whose title it
   * still has to focus.
   */
  pendingNewNoteOpenId: string | null;
  pendingTitleFocusId: string | null;
  searchQuery: string;
  hydrated: boolean;
  /** The account that these notes belong to. They are never written to another one. */
  hydratedScope: string | null;
  /** Whether the last change could not be written, or the notes could not be loaded yet. */
  persistenceError: boolean;
}

export interface MarkdownCapture {
  /** Identifies the source, so that capturing it again creates no second note. */
  sourceIdentity: string;
  body: string;
  preferredTitle: string;
}

export type BodyCommit =
  | { status: 'accepted' | 'conflict'; note: Note }
  /** The note doesn't exist, or is deleted. */
  | { status: 'unavailable' };

export type RenameResult = 'renamed' | 'unchanged' | 'empty' | 'invalid' | 'duplicate' | 'missing';

export interface NotesActions {
  hydrate(): Promise<void>;
  flush(): void;
  retryPersistence(): Promise<void>;

  /** Opens the new folder, unless `isOpened` is false. Returns null if the name is empty. */
  createFolder(name: string, parentId?: string | null, isOpened?: boolean): string | null;
  renameFolder(id: string, name: string): void;
  moveFolder(id: string, parentId: string | null): void;
  /** Moves the folder's notes to the inbox. Does nothing if it contains other folders. */
  deleteFolder(id: string): void;
  selectFolder(id: string): void;
  selectAllNotes(): void;
  selectRecentlyDeleted(): void;
  showGraph(): void;
  openCanvasSurface(): void;
  /** `folderId` is null for the list of all notes. */
  setCollectionViewMode(folderId: string | null, mode: NoteViewMode): void;
  setCollectionSortMode(folderId: string | null, mode: NoteSortMode): void;
  applyFolderPreferences(id: string, change: Partial<Pick<NoteFolder, 'viewMode' | 'sortMode'>>): void;

  createNote(title: string, folderId?: string): string;
  captureMarkdownNote(capture: MarkdownCapture): Promise<{ noteId: string; status: 'created' | 'existing' }>;
  updateBody(id: string, body: string): void;
  /** Optimistic locking: reports a conflict if the text has changed since `baseRevision`, which the editor had read. */
  commitBodyRevision(id: string, body: string, baseRevision: number): BodyCommit;
  renameNote(id: string, title: string): RenameResult;
  consumePendingTitleFocus(id: string): void;
  togglePin(id: string): void;
  deleteNote(id: string): void;
  restoreNote(id: string): void;
  permanentlyDeleteNote(id: string): void;
  moveNote(id: string, folderId: string): void;
  selectNote(id: string): void;
  openNote(id: string, keepContext?: boolean): void;
  clearSelection(): void;
  closeEditor(): void;
  setSearchQuery(text: string): void;
}

export type NotesStore = NotesState & NotesActions;
export type GetNotes = () => NotesStore;
export type SetNotes = (change: Partial<NotesStore> | ((state: NotesStore) => Partial<NotesStore>)) => void;

export interface NotesRuntime {
  scope: string;
  repository: NotesRepository;
}

/** Returns to the list of notes, with nothing waiting to be opened. */
export const LIST_SHOWN = {
  graphOpen: false,
  canvasSurfaceOpen: false,
  pendingNewNoteOpenId: null,
  pendingTitleFocusId: null,
} as const satisfies Partial<NotesState>;
