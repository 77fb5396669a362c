import { randomUUID } from 'node:crypto';
import type { ImInstallation } from '../../src/messaging/wire/accountSync';
import type { AgentProvenance } from '../../src/messaging/wire/agentProvenance';
import type { AgentRun } from '../../src/messaging/wire/agentRuns';
import type { AgentDefinition, AgentInstallation, AgentVersion } from '../../src/messaging/wire/agents';
import type { ImGroupRole } from '../../src/messaging/wire/conversations';
import type { ImContent } from '../../src/messaging/wire/imContent';
import type { ImMessage, ImReply } from '../../src/messaging/wire/messages';
import type { ImGroupService } from '../../src/messaging/wire/timeline';
import type { Account, CloudData } from '../accounts';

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
  messages: Map<string, StoredMessage>;
  timeline: TimelineEntry[];
  /** Message id to its pin, in the order of pinning. */
  pins: Map<string, { seq: number; pinnedAt: string }>;
  createdAt: string;
  lastActivityAt: string;
  agentDirect?: { installation: AgentInstallation; hasConsent: boolean; runs: AgentRun[] };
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
  participantId: string;
  feed: FeedEntry[];
  handleVersion: number;
  installations: Map<string, ImInstallation>;
  /** Idempotency key to the request and its answer. */
  answers: Map<string, { request: string; answer: unknown }>;
}

export interface ImData {
  participants: Map<string, Participant>;
  conversations: Map<string, Conversation>;
  agents: Map<string, StoredAgent>;
  /** By account id. */
  mailboxes: Map<string, Mailbox>;
}

/** Data files of earlier versions know none. */
export function imDataOf(data: CloudData): ImData {
  data.im ??= { participants: new Map(), conversations: new Map(), agents: new Map(), mailboxes: new Map() };
  return data.im;
}

export function mailboxOf(im: ImData, account: Account): Mailbox {
  const known = im.mailboxes.get(account.id);
  if (known) return known;
  const participant = addParticipant(im, {
    kind: 'user',
    displayName: account.profile.display_name,
    handle: null,
    accountId: account.id,
  });
  const mailbox: Mailbox = {
    participantId: participant.id,
    feed: [],
    handleVersion: 0,
    installations: new Map(),
    answers: new Map(),
  };
  im.mailboxes.set(account.id, mailbox);
  return mailbox;
}

export function addParticipant(im: ImData, participant: Omit<Participant, 'id'>): Participant {
  const added = { id: randomUUID(), ...participant };
  im.participants.set(added.id, added);
  return added;
}
