/*
 * Builds the requests that load an account's conversations and timelines, keep them up to date,
 * and report what has been delivered and read. Calls go through apiClient with options made from
 * the session, and the data they load passes through a parser in validateImResult. Replies with
 * lists use readers that are set up once, when the module loads, and pair the parser of the whole
 * reply with parsers of its entries. The caller keeps all positions, both the sync cursor and the
 * timeline sequences.
 */
import { apiClient } from '../../foundation/api/apiClient';
import { withQuery } from '../../foundation/api/withQuery';
import { accountEvent, parseImBootstrap, parseImSyncPage } from '../wire/accountSync';
import {
  parseImConversation,
  parseImConversationPage,
  parseImReceiptResult,
  parseImResolvedActor,
} from '../wire/conversations';
import { parseImTimelineHistory, parseImTimelinePage, timelineEvent } from '../wire/timeline';
import type { ImSession } from './imInstallation';
import { conversationPath, imPath } from './imPaths';
import { buildImRequestOptions, validateImResult } from './imRequests';
import { leaveOutUnreadable } from './leaveOutUnreadable';

/**
 * Selects a page of older history. Without a sequence, the request names no starting point.
 */
export interface BeforeSeq {
  beforeTimelineSeq?: string | null;
  limit?: number;
}

/**
 * Describes a page of conversations. The conversation list has this shape at its top level, and
 * the bootstrap has it one level down.
 */
const CONVERSATIONS = { items: parseImConversation };
const EVENTS = { events: timelineEvent };
/**
 * The map is nested because the bootstrap's conversations are a page with its own items, not a
 * plain list.
 */
const readBootstrap = leaveOutUnreadable(parseImBootstrap, { conversations: CONVERSATIONS });
const readConversationPage = leaveOutUnreadable(parseImConversationPage, CONVERSATIONS);
/**
 * A sync page has two lists with different entries, so each gets its own parser.
 */
const readSyncPage = leaveOutUnreadable(parseImSyncPage, {
  events: accountEvent,
  conversation_updates: parseImConversation,
});
const readTimelineHistory = leaveOutUnreadable(parseImTimelineHistory, EVENTS);
const readTimelinePage = leaveOutUnreadable(parseImTimelinePage, EVENTS);

/** The account, its conversations, and how far each has been read. */
export const conversationCalls = {
  bootstrap(session: ImSession, signal?: AbortSignal) {
    const options = buildImRequestOptions(session, { signal });
    return validateImResult(apiClient.get(imPath('bootstrap'), options), readBootstrap);
  },

  sync(session: ImSession, cursor: string) {
    const path = withQuery(imPath('sync'), { cursor });
    return validateImResult(apiClient.get(path, buildImRequestOptions(session)), readSyncPage);
  },

  conversations(session: ImSession, { cursor, limit }: { cursor?: string; limit?: number } = {}) {
    const path = withQuery(imPath('conversations'), { cursor, limit });
    return validateImResult(apiClient.get(path, buildImRequestOptions(session)), readConversationPage);
  },

  conversation(session: ImSession, conversationId: string, signal?: AbortSignal) {
    const options = buildImRequestOptions(session, { signal });
    return validateImResult(apiClient.get(conversationPath(conversationId), options), parseImConversation);
  },

  timelineHistory(session: ImSession, conversationId: string, { beforeTimelineSeq, limit }: BeforeSeq = {}) {
    // Goes backwards from a sequence, while timelineEvents goes forwards from one. For example,
    // with events 41 to 60 held, a caller passes 41 here for older ones and 60 there for newer
    // ones.
    const query = { before_timeline_seq: beforeTimelineSeq, limit };
    const path = withQuery(conversationPath(conversationId, 'timeline-history'), query);
    return validateImResult(apiClient.get(path, buildImRequestOptions(session)), readTimelineHistory);
  },

  timelineEvents(session: ImSession, conversationId: string, afterTimelineSeq: string) {
    const query = { after_timeline_seq: afterTimelineSeq };
    const path = withQuery(conversationPath(conversationId, 'timeline-events'), query);
    return validateImResult(apiClient.get(path, buildImRequestOptions(session)), readTimelinePage);
  },

  resolveActor(session: ImSession, handle: string) {
    const options = buildImRequestOptions(session);
    // A lookup sent as a POST, so the handle travels in the body and not in the path.
    return validateImResult(apiClient.post(imPath('actors', 'resolve'), { handle }, options), parseImResolvedActor);
  },

  updateHandle(session: ImSession, handle: string) {
    return apiClient.put(imPath('me', 'handle'), { handle }, buildImRequestOptions(session));
  },

  createDirect(session: ImSession, actorRef: string, idempotencyKey: string) {
    // The key comes from the caller, so that a repeated attempt at the same action can reuse it. A
    // new key would make it a separate request.
    const options = buildImRequestOptions(session, { idempotencyKey });
    const body = { actor_ref: actorRef };
    return validateImResult(apiClient.post(conversationPath('direct'), body, options), parseImConversation);
  },

  ensureSaved(session: ImSession, idempotencyKey: string) {
    const options = buildImRequestOptions(session, { idempotencyKey });
    // The body is empty because the request needs no other party: the session already determines
    // the account.
    return validateImResult(apiClient.post(conversationPath('saved'), {}, options), parseImConversation);
  },

  advanceDelivery(session: ImSession, conversationId: string, timelineSeq: string) {
    // Delivery and read positions are separate marks with separate paths. Advancing one here
    // doesn't send the other.
    const body = { delivered_timeline_seq: timelineSeq };
    const path = conversationPath(conversationId, 'delivery');
    return validateImResult(apiClient.put(path, body, buildImRequestOptions(session)), parseImReceiptResult);
  },

  advanceRead(session: ImSession, conversationId: string, timelineSeq: string) {
    const body = { read_timeline_seq: timelineSeq };
    const path = conversationPath(conversationId, 'read');
    return validateImResult(apiClient.put(path, body, buildImRequestOptions(session)), parseImReceiptResult);
  },
};
