import type { Conversation } from '../foundation/records/conversation';
import type { Message } from '../foundation/records/message';
import type { ModelDescriptor, ReasoningEffort } from '../foundation/records/model';
import type { Project, ProjectFile } from '../foundation/records/project';
import type { MascotTurnActivity } from './turn/mascotTurnActivity';

/** What the main area shows while no conversation is selected. */
export type NewChatSurface = 'home' | 'blank' | 'image';

export type RightPanelTab = 'info' | 'files' | 'outline';

/** What the artifact panel shows. The message views make it. */
export interface OpenArtifact {
  id: string;
  artifactId?: string;
  title: string;
  language: string;
  content: string;
  type: 'html' | 'svg' | 'markdown' | 'mermaid' | 'text' | 'code' | 'pdf';
  /** The latest earlier version of the same artifact, for showing what changed. */
  previousContent?: string;
  conversationId: string;
  messageId: string;
  createdAt: string;
  /** With it the panel follows the fence while the reply still streams. */
  sourceBlockIndex?: number;
}

/**
 * One live reply. Its object identity is the permission to write: a turn may change the store only while
 * `streamingMap` holds its very stream, so one that was stopped or replaced can't touch its successor.
 */
export interface ActiveStream extends AbortController {
  readonly assistantMessageId: string;
  readonly desktopZibboActivity: MascotTurnActivity;
  /** Settles a title that waits for text of the reply. */
  readonly settlePendingTitle: () => void;
  /**
   * The answer that is being regenerated; it comes back when the new one never gets any content. One that was made on
   * another device meanwhile takes its place.
   */
  previousReply: Message | null;
}

/** A title that is being made. Its result counts only while the conversation still has the same `requestId`. */
export interface TitleRequest {
  requestId: string;
  /** The provider of the model whose title is awaited. */
  provider: string;
}

export interface ChatState {
  /** Newest first. */
  conversations: Conversation[];
  /** The loaded messages by conversation id, in display order. */
  messagesMap: Record<string, Message[]>;
  /** Conversations whose messages could not be read. Nothing may be said there until they are. */
  unreadableConversations: Record<string, true>;
  projects: Project[];
  projectFiles: Record<string, ProjectFile[]>;
  selectedConversationId: string | null;
  newChatSurface: NewChatSurface;
  /** New chats are ephemeral. */
  anonymousMode: boolean;
  activeProjectId: string | null;
  orderedListComposerExpanded: boolean;
  /** "conversation", or the name of a destination view. */
  chatView: string;
  /** The model of the next send. */
  currentModel: ModelDescriptor;
  preferredImageModelId: string;
  thinkingEnabled: boolean;
  webSearchEnabled: boolean;
  reasoningEffortByModel: Record<string, ReasoningEffort>;
  /** The live reply of each conversation. */
  streamingMap: Record<string, ActiveStream>;
  titleGenerationMap: Record<string, TitleRequest>;
  /** Conversations whose reply finished while the user was elsewhere. */
  unreadConversations: Record<string, true>;
  openArtifact: OpenArtifact | null;
  rightPanelTab: RightPanelTab | null;
  /** The message whose web sources fill the sources panel. */
  sourcesPanelMessageId: string | null;
  collapsedMessageIds: Record<string, true>;
  /** The instructions of each conversation. A non-empty one wins over the record's `systemPrompt`. */
  conversationContextMap: Record<string, string>;
  hasDiscoveredInfoPanel: boolean;
  /** Whether the history is on its way from the cloud: its first page without a local database, all of it into a new one. */
  webHistoryStatus: 'loading' | 'ready';
}
