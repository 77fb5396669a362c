import type { Notebook, NotebookConversationLink, NotebookSource } from '../foundation/api/notebooksApi';
import type { Attachment } from '../foundation/records/attachment';
import type { PastedBlock } from '../foundation/records/pastedBlock';

type LoadStatus = 'idle' | 'loading' | 'ready' | 'error';

export interface NotebookState {
  notebooks: Notebook[];
  listStatus: LoadStatus;
  activeNotebookId: string | null;
  /** The sources and conversations are those of the active notebook. */
  sources: NotebookSource[];
  sourcesStatus: LoadStatus;
  conversations: NotebookConversationLink[];
  conversationsStatus: LoadStatus;
  conversationsHasMore: boolean;
  conversationsLoadingMore: boolean;
  /** The names of the files that are being uploaded. A name may occur twice. */
  uploading: string[];
  asking: boolean;
  /** The conversation that is about to be saved to a notebook. */
  savePickerConversationId: string | null;
}

export interface NotebookActions {
  hydrate(): Promise<void>;
  createNotebook(fields: { title: string; description?: string; systemPrompt?: string }): Promise<Notebook | null>;
  renameNotebook(id: string, title: string): Promise<void>;
  deleteNotebook(id: string): Promise<void>;
  openNotebook(id: string | null): void;
  refreshDetail(): Promise<void>;
  loadMoreConversations(): Promise<void>;
  /**
   * Uploads files to the given notebook, or else to the open one, and reports problems to the user. Resolves to false
   * if an upload fails, or if there is nothing to upload.
   */
  uploadSources(files: readonly File[], notebookId?: string | null): Promise<boolean>;
  deleteSource(sourceId: string): Promise<void>;
  /**
   * Starts a conversation with the notebook's sources. If it can't, the caller has to keep the question: this resolves
   * to false if the user has been told why, and rejects otherwise.
   */
  ask(question: string, attachments?: Attachment[], pastedBlocks?: PastedBlock[] | null): Promise<boolean>;
  openSavePicker(conversationId: string): void;
  closeSavePicker(): void;
  saveConversationTo(notebookId: string): Promise<void>;
  unlinkConversation(conversationId: string): Promise<void>;
  clear(): void;
}

export type NotebookStore = NotebookState & NotebookActions;
export type GetNotebooks = () => NotebookStore;
export type SetNotebooks = (
  change: Partial<NotebookStore> | ((state: NotebookStore) => Partial<NotebookStore>),
) => void;

const NOTHING_OPEN = {
  activeNotebookId: null,
  sources: [],
  sourcesStatus: 'idle',
  conversations: [],
  conversationsStatus: 'idle',
  conversationsHasMore: false,
  conversationsLoadingMore: false,
  uploading: [],
} as const satisfies Partial<NotebookState>;

export const NO_NOTEBOOKS: NotebookState = {
  ...NOTHING_OPEN,
  sources: [],
  conversations: [],
  uploading: [],
  notebooks: [],
  listStatus: 'idle',
  asking: false,
  savePickerConversationId: null,
};
