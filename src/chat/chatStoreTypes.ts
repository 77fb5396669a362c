import type { Attachment } from '../foundation/records/attachment';
import type { ConnectorReference } from '../foundation/records/connectorReference';
import type { Conversation } from '../foundation/records/conversation';
import type { Message } from '../foundation/records/message';
import type { ModelDescriptor, ReasoningEffort } from '../foundation/records/model';
import type { PastedBlock } from '../foundation/records/pastedBlock';
import type { Project } from '../foundation/records/project';
import type { ChatState, NewChatSurface, OpenArtifact, RightPanelTab } from './chatState';

/** What the store holds and all that can be done with it. Only types, so that each of its parts may know the whole. */
export interface ChatStore
  extends ChatState,
    ChatSelectors,
    SurfaceActions,
    ModelActions,
    PanelActions,
    ConversationActions,
    TurnActions,
    MessageActions,
    ProjectActions,
    ProjectFileActions,
    RemoteActions {}

export type GetChat = () => ChatStore;
export type SetChat = (change: Partial<ChatStore> | ((state: ChatStore) => Partial<ChatStore>)) => void;

export interface ChatSelectors {
  isConversationStreaming(conversationId: string | null | undefined): boolean;
  isTitleGenerating(conversationId: string): boolean;
  /** The provider whose model is making the title. */
  getTitleGenerationProvider(conversationId: string): string | null;
  totalUnreadCount(): number;
  /** The messages of the selected conversation. */
  currentMessages(): Message[];
}

export interface NewConversationOptions {
  ephemeral?: boolean;
  storageScope?: Conversation['storageScope'];
  kind?: Conversation['kind'];
  notebookId?: string | null;
  /** Starts with the default text model in place of the current model. */
  modelScope?: 'text-default';
  preserveOrderedListComposerExpansion?: boolean;
}

export interface SurfaceActions {
  /** Makes and selects a conversation; answers its id. */
  createConversation(options?: NewConversationOptions): string;
  /** Shows a conversation, with the model it was held with, and loads its messages. */
  selectConversation(conversationId: string): void;
  deselectConversation(): void;
  discardEphemeralConversations(): void;
  setNewChatSurface(surface: NewChatSurface): void;
  enterImageCreation(model?: ModelDescriptor): void;
  setAnonymousMode(isOn: boolean): void;
  enterProject(projectId: string): void;
  exitProject(): void;
  setChatView(view: string): void;
  expandOrderedListComposer(): void;
}

export interface ModelActions {
  setModel(model: ModelDescriptor): void;
  setThinkingEnabled(isEnabled: boolean): void;
  /** For the sends from now on; not saved. */
  setWebSearchEnabled(isEnabled: boolean): void;
  setReasoningEffort(modelId: string, effort: ReasoningEffort): void;
}

export interface PanelActions {
  /** The right tab, the sources panel and the artifact share one place: opening one closes the others. */
  setOpenArtifact(artifact: OpenArtifact | null): void;
  setSourcesPanel(messageId: string | null): void;
  setRightPanelTab(tab: RightPanelTab | null): void;
  toggleRightEdgePanels(): void;
  toggleMessageCollapsed(messageId: string): void;
  /** Collapses the long finished replies of a conversation, if the user wants that; `keepLast` spares the last reply. */
  sweepCollapseLongReplies(conversationId: string, keepLast: boolean): void;
}

/** What the user does to a conversation as a whole. The persistence mirror sees the change and stores it. */
export interface ConversationActions {
  renameConversation(conversationId: string, title: string): void;
  togglePin(conversationId: string): void;
  toggleStar(conversationId: string): void;
  archiveConversation(conversationId: string): void;
  unarchiveConversation(conversationId: string): void;
  moveToProject(conversationId: string, projectId: string | null): void;
  deleteConversation(conversationId: string): void;
  /** Continues from a message in a new conversation, which is selected; answers its id, or null without that message. */
  branchConversation(conversationId: string, messageId: string): string | null;
  /** The conversation's own instructions; an empty text clears them. */
  setConversationContext(conversationId: string, systemPrompt: string): void;
}

export interface SendOptions {
  connectorReferences?: ConnectorReference[];
}

export interface TurnActions {
  /**
   * Sends the text to the current model in the selected or a new conversation, and completes when the reply has ended.
   * False: nobody took the message, as while that conversation already has a live reply or can't be read.
   */
  sendMessage(
    text: string,
    attachments?: Attachment[],
    pastedBlocks?: PastedBlock[] | null,
    options?: SendOptions,
  ): Promise<boolean>;
  /** Has the question before a reply answered again, by the current or the given model. */
  regenerateMessage(assistantMessageId: string, model?: ModelDescriptor): Promise<void>;
  /** Ends the live reply of the given, else of the selected conversation; the text so far stays. */
  stopStreaming(conversationId?: string): void;
}

export interface AddUserMessageOptions extends SendOptions {
  conversationId?: string;
  storageScope?: Conversation['storageScope'];
  kind?: Conversation['kind'];
}

export interface MessageActions {
  /**
   * Adds a question that is answered elsewhere; answers the conversation's id. Throws when the given conversation is
   * gone or of another scope or kind.
   */
  addUserMessageOnly(
    text: string,
    attachments?: Attachment[],
    pastedBlocks?: PastedBlock[] | null,
    options?: AddUserMessageOptions,
  ): string;
  /** For a conversation that got its first question through `addUserMessageOnly`. */
  generateTitleForFirstMessage(conversationId: string, text: string, model?: ModelDescriptor): void;
  /** Adds a finished reply once; answers its id. */
  addCompletedAssistantMessage(conversationId: string, content: string, modelId: string, messageId?: string): string;
  addAssistantMessage(content: string, modelId: string): void;
  editMessage(conversationId: string, messageId: string, content: string): void;
  /** The message comes back, with a toast, when it can't be deleted. */
  deleteMessage(conversationId: string, messageId: string): void;
}

/** The user's actions fail with a text that can be shown. */
export interface ProjectActions {
  createProject(fields: { name: string; description?: string }): Promise<string>;
  updateProjectDetails(projectId: string, changes: { name?: string; description?: string }): Promise<void>;
  updateProjectInstructions(projectId: string, instructions: string): Promise<void>;
  /** Its conversations stay. */
  deleteProject(projectId: string): Promise<void>;
  upsertRemoteProject(project: Project): void;
  removeRemoteProject(projectId: string): void;
}

/** Project files live in the cloud, and a copy in the local database. These actions fail with a text to show. */
export interface ProjectFileActions {
  loadProjectFiles(projectId: string): Promise<void>;
  uploadProjectFile(projectId: string, file: File): Promise<void>;
  /** The file leaves the list at once, and comes back when the cloud keeps it. */
  deleteProjectFile(projectId: string, fileId: string): Promise<void>;
}

type RemoteConversationPatch = Partial<
  Pick<
    Conversation,
    | 'title'
    | 'projectId'
    | 'defaultModelId'
    | 'pinned'
    | 'starred'
    | 'archived'
    | 'systemPrompt'
    | 'messageCount'
    | 'totalInputTokens'
    | 'totalOutputTokens'
    | 'models'
    | 'lastMessageAt'
  >
>;

/** Changes that arrived from the cloud. */
export interface RemoteActions {
  applyRemoteConversationPatch(conversationId: string, patch: RemoteConversationPatch, updatedAt?: string): void;
  upsertRemoteConversation(conversation: Conversation): void;
  applyRemoteConversationDelete(conversationId: string): void;
  /** Ignored for a conversation whose messages aren't loaded, and for the reply that streams in this window. */
  upsertRemoteMessage(message: Message): void;
  /** Without a conversation id the message is looked for in all loaded conversations. */
  removeRemoteMessage(messageId: string, conversationId?: string): void;
  setWebHistoryStatus(status: 'loading' | 'ready'): void;
}
