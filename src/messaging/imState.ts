import type { ImSession } from './client/imInstallation';
import type { ImReplyPreview } from './durable/imOutboxCommand';
import type { ImActor } from './wire/actors';
import type { AgentRun, AgentRunStatus } from './wire/agentRuns';
import type { ImConversation, ImGroupMember, ImGroupPin, ImGroupRole } from './wire/conversations';
import type { ImContent } from './wire/imContent';
import type { ImMessage } from './wire/messages';
import type { ImTimelineEvent } from './wire/timeline';

// The Messages store by its types alone, for all that it is made of.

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

/** A message of this device that the cloud has not stored yet. */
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
  /** "membership-stale": the Group's members have changed since, and the user decides whether it still goes out. */
  status: 'sending' | 'failed' | 'membership-stale';
  errorCode?: string;
  /** The cloud will never take it, so it isn't tried again by itself and can be discarded. */
  isRefused?: boolean;
}

export type ImWindowItem = ImServerItem | ImOutgoingItem;

/** Server messages in the order of the timeline, then what is still on its way. */
export interface ImMessageWindow extends PagedWindow<ImWindowItem> {
  /**
   * Up to there no message is missing. Only pages move it, never a single message: another may still be on its way
   * between them. Null while the newest page must be loaded first.
   */
  completeThrough: string | null;
}

export type ImGroupMemberWindow = PagedWindow<ImGroupMember>;

export interface ImGroupPinWindow extends LoadState {
  items: ImGroupPin[];
}

export interface ImGroupTimelineWindow extends LoadState {
  items: ImTimelineEvent[];
  /** Newer events are asked for after it. */
  forwardCursor: string;
  nextBeforeCursor: string | null;
  /** The newest that the cloud has spoken of. */
  headCursor: string;
  hasMore: boolean;
  historyLoaded: boolean;
}

export interface AgentRunProjection {
  projection: AgentRun;
  observedStatus: AgentRunStatus;
  observedAccountSeq: string | null;
}

/** A run that was announced before it is known. */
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
  /** Where the account's feed goes on. */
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
