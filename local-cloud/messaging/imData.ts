import { randomUUID } from 'node:crypto';
import type { ImInstallation } from '../../src/messaging/wire/accountSync';
import type { AgentProvenance } from '../../src/messaging/wire/agentProvenance';
import type { AgentRun } from '../../src/messaging/wire/agentRuns';
import type { AgentDefinition, AgentInstallation, AgentVersion } from '../../src/messaging/wire/agents';
import type { ImGroupRole } from '../../src/messaging/wire/conversations';
import type { ImContent } from '../../src/messaging/wire/imContent';
import type { ImMessage, ImReply } from '../../src/messaging/wire/messages';
import type { ImGroupService } from '../../src/messaging/wire/timeline';
import type { Account } from '../accounts';
import type { CloudData } from '../cloudData';
import type { RecordList } from '../storage/recordList';
import type { RecordMap } from '../storage/recordMap';

/** Whoever can write: somebody with an account, somebody who lives in the cloud, or an Agent. */
interface Participant {
  id: string;
  kind: 'user' | 'agent';
  displayName: string;
  handle: string | null;
  /** Null for Agents and for people who live in the cloud. */
  accountId: string | null;
}

export interface Member {
  role: ImGroupRole;
  state: 'active' | 'left';
  revision: number;
  joinedAt: string;
  updatedAt: string;
  /** Members of a Group see what comes after it. */
  joinedSeq: number;
  deliveredSeq: number;
  readSeq: number;
}

export interface StoredMessage {
  id: string;
  seq: number;
  clientMessageId: string;
  senderId: string;
  content: ImContent;
  replyTo: ImReply | null;
  /** What a saved copy was made of. */
  forwardOrigin?: ImMessage['forward_origin'];
  provenance?: AgentProvenance;
  /** Emoji to whoever chose it. */
  reactions: Map<string, Set<string>>;
  reactionsVersion: number;
  createdAt: string;
}

/** Its place in the conversation's list is its timeline sequence, counted from 1. */
export interface TimelineEntry {
  id: string;
  type: string;
  occurredAt: string;
  messageId?: string;
  service?: ImGroupService;
}

export interface Conversation {
  id: string;
  kind: 'direct' | 'group' | 'saved';
  title: string;
  membershipRevision: number;
  /** By participant id. */
  members: Map<string, Member>;
  /** Message id to its pin, in the order of pinning. */
  pins: Map<string, { seq: number; pinnedAt: string }>;
  createdAt: string;
  lastActivityAt: string;
  agentDirect?: { installation: AgentInstallation; hasConsent: boolean };
}

export interface StoredAgent {
  ownerId: string;
  participantId: string;
  definition: AgentDefinition;
  versions: AgentVersion[];
}

export interface FeedEntry {
  type: string;
  aggregateType: string;
  aggregateId: string;
  aggregateVersion: string;
  payload: object;
  occurredAt: string;
  /** Whose full record goes along, unless the account is no longer a member. */
  conversationId?: string;
}

/** What one account has in Messages beside its conversations. */
export interface Mailbox {
  accountId: string;
  participantId: string;
  handleVersion: number;
  installations: Map<string, ImInstallation>;
}

export type ImData = ReturnType<typeof imDataOf>;

export function imDataOf({ records, list }: CloudData) {
  return {
    participants: records<Participant>('im_participants'),
    conversations: records<Conversation>('im_conversations'),
    agents: records<StoredAgent>('im_agents'),
    /** By account id. */
    mailboxes: records<Mailbox>('im_mailboxes'),
    messagesOf: ({ id }: Conversation): RecordMap<StoredMessage> => records('im_messages', id),
    timelineOf: ({ id }: Conversation): RecordList<TimelineEntry> => list('im_timeline', id),
    agentRunsOf: ({ id }: Conversation): RecordMap<AgentRun> => records('im_agent_runs', id),
    feedOf: ({ accountId }: Mailbox): RecordList<FeedEntry> => list('im_feed', accountId),
    /** Idempotency key to the request and its answer. */
    answersOf: ({ accountId }: Mailbox): RecordMap<{ request: string; answer: unknown }> =>
      records('im_answers', accountId),
  };
}

/** For what is done later: a record may be edited only in the change that has read it. */
export function conversationNow(im: ImData, { id }: Conversation): Conversation {
  const conversation = im.conversations.get(id);
  if (!conversation) throw new Error(`Conversation ${id} is gone`);
  return conversation;
}

export function mailboxOf(im: ImData, account: Account): Mailbox {
  const displayName = account.profile.display_name;
  const known = im.mailboxes.get(account.id);
  if (known) {
    const self = im.participants.get(known.participantId);
    if (self) self.displayName = displayName; // It can have changed.
    return known;
  }
  const participant = addParticipant(im, { kind: 'user', displayName, handle: null, accountId: account.id });
  const mailbox: Mailbox = {
    accountId: account.id,
    participantId: participant.id,
    handleVersion: 0,
    installations: new Map(),
  };
  im.mailboxes.set(account.id, mailbox);
  return mailbox;
}

export function addParticipant(im: ImData, participant: Omit<Participant, 'id'>): Participant {
  const added = { id: randomUUID(), ...participant };
  im.participants.set(added.id, added);
  return added;
}
