import type { Notebook, NotebookConversationLink, NotebookSource } from '../foundation/api/notebooksApi';
import type { Attachment } from '../foundation/records/attachment';
import type { PastedBlock } from '../foundation/records/pastedBlock';

type LoadStatus = 'idle' | 'loading' | 'ready' | 'error';

export interface NotebookState {
  notebooks: Notebook[];
  listStatus: LoadStatus;
  activeNotebookId: string | null;
  /** Of the active notebook, like everything below. */
  sources: NotebookSource[];
  sourcesStatus: LoadStatus;
  conversations: NotebookConversationLink[];
  conversationsStatus: LoadStatus;
  conversationsHasMore: boolean;
  conversationsLoadingMore: boolean;
  /** The names of the files on their way; one may stand there twice. */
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
  /** Adds files to the given notebook; without one, to the open one. False, after a word about it, when one is missing. */
  uploadSources(files: readonly File[], notebookId?: string | null): Promise<boolean>;
  deleteSource(sourceId: string): Promise<void>;
  /**
   * Begins a conversation that knows the sources. Answers false or rejects when it can't, so that the question isn't
   * lost; false when the user knows why.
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
