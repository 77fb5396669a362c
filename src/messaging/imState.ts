import type { ImSession } from './client/imInstallation';
import type { ImReplyPreview } from './durable/imOutboxCommand';
import type { ImActor } from './wire/actors';
import type { AgentRun, AgentRunStatus } from './wire/agentRuns';
import type { ImConversation, ImGroupMember, ImGroupPin, ImGroupRole } from './wire/conversations';
import type { ImContent } from './wire/imContent';
import type { ImMessage } from './wire/messages';
import type { ImTimelineEvent } from './wire/timeline';

// The types of the Messages store, without its code.

export interface ImFailure {
  code: string;
  httpStatus?: number;
}

export type LoadStatus = 'idle' | 'loading' | 'ready' | 'error';

interface LoadState {
  status: LoadStatus;
  failure: ImFailure | null;
}

interface PagedWindow<Item> extends LoadState {
  items: Item[];
  nextCursor: string | null;
  hasMore: boolean;
}

export interface ImServerItem {
  kind: 'server';
  message: ImMessage;
}

/** A message from this device that the cloud hasn't stored yet. */
export interface ImOutgoingItem {
  kind: 'outgoing';
  localId: string;
  clientMessageId: string;
  idempotencyKey: string;
  conversationId: string;
  membershipRevision: string | null;
  sender: ImActor;
  content: ImContent;
  replyToMessageId: string | null;
  replyTo: ImReplyPreview | null;
  localMedia: { previewUrl: string }[];
  createdAt: string;
  /** "membership-stale": the Group's members have changed since, so the user decides whether to send it. */
  status: 'sending' | 'failed' | 'membership-stale';
  errorCode?: string;
  /** Whether the cloud refuses it for good. Then it isn't retried automatically, and can be discarded. */
  isRefused?: boolean;
  /** How often only this message got no response from the cloud, for example because a firewall blocks its text. */
  blockedCount?: number;
}

export type ImWindowItem = ImServerItem | ImOutgoingItem;

/** Messages from the server in the order of the timeline, then the unsent ones. */
export interface ImMessageWindow extends PagedWindow<ImWindowItem> {
  /**
   * Up to this position no message is missing. Only a page moves it forward, never a single message, because others
   * before that may still be missing. Null until the newest page has been loaded.
   */
  completeThrough: string | null;
}

export type ImGroupMemberWindow = PagedWindow<ImGroupMember>;

export interface ImGroupPinWindow extends LoadState {
  items: ImGroupPin[];
}

export interface ImGroupTimelineWindow extends LoadState {
  items: ImTimelineEvent[];
  /** The position after which newer events are loaded. */
  forwardCursor: string;
  nextBeforeCursor: string | null;
  /** The newest position that the cloud has reported. */
  headCursor: string;
  hasMore: boolean;
  historyLoaded: boolean;
}

export interface AgentRunProjection {
  projection: AgentRun;
  observedStatus: AgentRunStatus;
  observedAccountSeq: string | null;
}

/** A run that was announced and isn't loaded yet. */
export interface AgentRunWake {
  conversationId: string;
  runId: string;
  status: AgentRunStatus;
  accountSeq: string;
}

export interface AgentRunDiscoveryWindow extends LoadState {
  /** Runs whose question is not loaded yet. */
  bufferedRuns: AgentRun[];
  nextCursor: string | null;
  hasMore: boolean;
}

export interface AgentRunState {
  agentRunsByTriggerMessage: Record<string, AgentRunProjection>;
  pendingAgentRunWakesByRunId: Record<string, AgentRunWake>;
  agentRunDiscoveryWindows: Record<string, AgentRunDiscoveryWindow>;
}

export interface ImState extends AgentRunState {
  ownerId: string | null;
  session: ImSession | null;
  viewer: ImActor | null;
  handle: Record<string, unknown> | null;
  status: LoadStatus;
  failure: ImFailure | null;
  syncStatus: 'idle' | 'syncing' | 'offline' | 'error';
  syncFailure: ImFailure | null;
  handleStatus: LoadStatus;
  handleFailure: ImFailure | null;
  /** The position in the account's feed up to which it was read. */
  accountCursor: string | null;
  conversations: Record<string, ImConversation>;
  conversationOrder: string[];
  nextConversationCursor: string | null;
  hasMoreConversations: boolean;
  messageWindows: Record<string, ImMessageWindow>;
  groupMemberWindows: Record<string, ImGroupMemberWindow>;
  groupMessagePinWindows: Record<string, ImGroupPinWindow>;
  groupTimelineWindows: Record<string, ImGroupTimelineWindow>;
}

export interface ImLifecycleActions {
  hydrate(ownerId: string, force?: boolean): Promise<void>;
  clear(): void;
  setOffline(isOffline: boolean): void;
  recoverDifference(): Promise<void>;
}

export interface ImConversationActions {
  loadMoreConversations(): Promise<void>;
  ensureConversation(id: string): Promise<boolean>;
  createDirect(handle: string): Promise<string | null>;
  ensureSaved(): Promise<string | null>;
  advanceRead(id: string, sequence?: string): Promise<void>;
  updateHandle(handle: string): Promise<boolean>;
  admitAgentDirectConversation(session: ImSession, conversation: ImConversation): boolean;
}

export interface ImMessageActions {
  loadMessages(id: string, older?: boolean): Promise<void>;
  fetchMessage(id: string, messageId: string): Promise<ImMessage | null>;
  toggleReaction(id: string, messageId: string, emoji: string): Promise<boolean>;
  saveMessage(id: string, messageId: string): Promise<string | null>;
}

export interface ImSendActions {
  sendText(id: string, text: string, replyTo?: ImMessage | null): Promise<boolean>;
  sendContent(
    id: string,
    content: ImContent,
    replyTo?: ImMessage | null,
    localMedia?: { previewUrl: string }[],
    beforeAppend?: (append: () => void) => void,
  ): Promise<boolean>;
  retrySend(id: string, localId: string): Promise<boolean>;
  sendAgain(id: string, localId: string): Promise<boolean>;
  discardSend(id: string, localId: string): Promise<boolean>;
  recoverOutbox(): Promise<void>;
}

export interface ImGroupActions {
  resolveGroupParticipant(handle: string): Promise<ImActor | null>;
  createGroup(title: string, handles: string[]): Promise<string | null>;
  loadGroupMembers(id: string, older?: boolean): Promise<void>;
  loadGroupMessagePins(id: string, force?: boolean): Promise<void>;
  setGroupMessagePin(id: string, messageId: string, pinned: boolean): Promise<boolean>;
  loadGroupTimelineEvents(id: string, older?: boolean): Promise<void>;
  addGroupMember(id: string, handle: string, role?: Exclude<ImGroupRole, 'owner'>): Promise<boolean>;
  setGroupMemberRole(id: string, actorId: string, role: Exclude<ImGroupRole, 'owner'>): Promise<boolean>;
  removeGroupMember(id: string, actorId: string): Promise<boolean>;
  recoverGroupCommands(): Promise<void>;
}

interface ImAgentRunActions {
  loadAgentRuns(conversationId: string, older?: boolean): Promise<void>;
}

export type ImStore = ImState &
  ImLifecycleActions &
  ImConversationActions &
  ImMessageActions &
  ImSendActions &
  ImGroupActions &
  ImAgentRunActions;

export type GetIm = () => ImStore;
export type SetIm = (change: Partial<ImStore> | ((state: ImStore) => Partial<ImStore>)) => void;
