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
  /** The highlighted note, and the one in the editor. */
  selectedId: string | null;
  openedNoteId: string | null;
  /** What shows the notes in place of their list. */
  graphOpen: boolean;
  canvasSurfaceOpen: boolean;
  /** A new note that the page still has to open, and whose title it still has to focus. */
  pendingNewNoteOpenId: string | null;
  pendingTitleFocusId: string | null;
  searchQuery: string;
  hydrated: boolean;
  /** Whose notes these are. They are written to no other account. */
  hydratedScope: string | null;
  /** The last change stands only in memory, or the notes could not be loaded yet. */
  persistenceError: boolean;
}

export interface MarkdownCapture {
  /** One source becomes one note, however often it is captured. */
  sourceIdentity: string;
  body: string;
  preferredTitle: string;
}

export type BodyCommit =
  | { status: 'accepted' | 'conflict'; note: Note }
  /** The note is gone or deleted. */
  | { status: 'unavailable' };

export type RenameResult = 'renamed' | 'unchanged' | 'empty' | 'invalid' | 'duplicate' | 'missing';

export interface NotesActions {
  hydrate(): Promise<void>;
  flush(): void;
  retryPersistence(): Promise<void>;

  createFolder(name: string, parentId?: string | null): string | null;
  renameFolder(id: string, name: string): void;
  moveFolder(id: string, parentId: string | null): void;
  /** Its notes move to the inbox. A folder that holds others stays. */
  deleteFolder(id: string): void;
  selectFolder(id: string): void;
  selectAllNotes(): void;
  selectRecentlyDeleted(): void;
  showGraph(): void;
  openCanvasSurface(): void;
  /** Without a folder, of all notes together. */
  setCollectionViewMode(folderId: string | null, mode: NoteViewMode): void;
  setCollectionSortMode(folderId: string | null, mode: NoteSortMode): void;
  applyFolderPreferences(id: string, change: Partial<Pick<NoteFolder, 'viewMode' | 'sortMode'>>): void;

  createNote(title: string, folderId?: string): string;
  captureMarkdownNote(capture: MarkdownCapture): Promise<{ noteId: string; status: 'created' | 'existing' }>;
  updateBody(id: string, body: string): void;
  /** Takes the text only if nobody else has changed it since the editor read it. */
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

/** The list is shown again, and nothing waits to be opened. */
export const LIST_SHOWN = {
  graphOpen: false,
  canvasSurfaceOpen: false,
  pendingNewNoteOpenId: null,
  pendingTitleFocusId: null,
} as const satisfies Partial<NotesState>;
