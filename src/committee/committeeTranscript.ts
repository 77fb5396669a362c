/*
 * Mirrors a committee session into the chat store as a single assistant message, and lets that
 * message act as the conversation's live reply. The message is appended once; each later sync
 * reads the session again, projects it onto the message, opens or removes the entry in
 * `streamingMap`, and finally saves the turn. A sync does nothing until the session holds a
 * `conversationId` and a `messageId`, so the id that the append returns has to reach the session
 * first.
 */
import { appendMessages } from '../chat/appendMessages';
import { useChatStore } from '../chat/chatStore';
import { newMessage, timeAfter } from '../chat/messageRecords';
import { replaceMessage } from '../chat/replaceMessage';
import { withoutStream } from '../chat/turn/activeStreams';
import { announceReply, showConversation } from '../chat/turn/announceReply';
import type { MascotTurnActivity } from '../chat/turn/mascotTurnActivity';
import { notifyReplyFailed } from '../chat/turn/notifications';
import { openReplyStream } from '../chat/turn/openReplyStream';
import { nowIso } from '../foundation/ids';
import { t } from '../i18n/translate';
import { isRunningSession, projectCommitteeMessage } from './committeeBlock';
import type { CommitteeSession, GetCommittee } from './committeeState';
import { persistCommitteeTurn } from './persistCommitteeTurn';

/** Adds the turn to its conversation, after the question, and returns the message's id. */
export function appendCommitteeMessage(conversationId: string, session: CommitteeSession): string {
  const messages = useChatStore.getState().messagesMap[conversationId];
  // One time, derived from the messages already there, serves both as the message's `createdAt`
  // and as `updatedAt`, so the two can't differ.
  const createdAt = nowIso(timeAfter(messages));
  const message = newMessage({ conversationId, role: 'assistant', createdAt, ...projectCommitteeMessage(session) });
  useChatStore.setState((state) => appendMessages(state, conversationId, [message], { updatedAt: createdAt }));
  return message.id;
}

/**
 * Updates the session's message. While any part of the turn is running, it is the conversation's live reply. It can
 * then be stopped like any other reply, and no second one can start.
 */
export function syncCommitteeMessage(get: GetCommittee, sessionId: string): void {
  const session = get().sessions[sessionId];
  const { conversationId, messageId } = session ?? {};
  if (!session || !conversationId || !messageId) return;
  const message = useChatStore.getState().messagesMap[conversationId]?.find(({ id }) => id === messageId);
  // If the message isn't in the store, nothing is written, streamed or saved.
  if (!message) return;
  const projection = projectCommitteeMessage(session);
  useChatStore.setState((state) => replaceMessage(state, { ...message, ...projection }));
  followLiveReply(get, session, messageId);

  const isComplete = projection.status === 'complete';
  // Saving starts with the first response that has a `completedAt`, not only at the end. Until the
  // projection is complete, `settleStreamingAssistant` is true; the sync of the finished turn
  // passes false. The save isn't awaited, so a failure is logged and leaves the chat store as it
  // is.
  if (isComplete || Object.values(session.responses).some(({ completedAt }) => completedAt)) {
    const options = { includeAssistant: true, settleStreamingAssistant: !isComplete };
    persistCommitteeTurn(session, options).catch((error) => {
      console.error('[CommitteePersistence] Failed to persist settled Web committee run:', error);
    });
  }
}

/**
 * Compares the session with the conversation's entry in `streamingMap`: a running session without
 * an entry opens one, and a finished session removes its own.
 */
function followLiveReply(get: GetCommittee, session: CommitteeSession, messageId: string): void {
  const { conversationId } = session;
  const { conversations, messagesMap, streamingMap } = useChatStore.getState();
  const live = streamingMap[conversationId];
  const isOurs = live?.assistantMessageId === messageId;
  if (!isRunningSession(session)) {
    // The entry may belong to another reply, or be gone since an earlier sync. Leaving here keeps
    // the other reply running and keeps the end from being reported twice.
    if (!isOurs) return;
    useChatStore.setState((state) => ({ streamingMap: withoutStream(state, conversationId, live) }));
    tellEnd(session, live.desktopZibboActivity);
    return;
  }
  const conversation = conversations.find(({ id }) => id === conversationId);
  const question = messagesMap[conversationId]?.findLast(({ role }) => role === 'user');
  if (live || !conversation || !question) return;
  const parts = { assistantMessageId: messageId, settlePendingTitle: () => {}, previousReply: null };
  const stream = openReplyStream(conversation, question, parts);
  // The listener is attached before the stream is published in `streamingMap`, so whoever finds
  // the stream there can already stop the responses through it.
  stream.signal.addEventListener('abort', () => get().stopAllResponses(session.id));
  stream.desktopZibboActivity.startThinking();
  useChatStore.setState((state) => ({ streamingMap: { ...state.streamingMap, [conversationId]: stream } }));
}

/** Reports the end like that of any other reply: always to the mascot, and to the user unless they stopped it. */
function tellEnd(session: CommitteeSession, activity: MascotTurnActivity): void {
  const { conversationId, isStopped, responses, summary } = session;
  // The set tells mixed results apart. `stopped, stopped` has one member and counts as stopped;
  // `stopped, error` contains no `complete` and counts as failed; `complete, error` counts as a
  // success unless the summary failed. No responses at all gives an empty set, which is a failure.
  const statuses = new Set(Object.values(responses).map(({ status }) => status));
  if (isStopped || (statuses.size === 1 && statuses.has('stopped'))) activity.stop();
  else if (summary.status === 'error' || !statuses.has('complete')) {
    activity.fail();
    notifyReplyFailed(() => showConversation(useChatStore.getState, conversationId));
  } else {
    activity.complete(summary.content);
    const turn = { conversationId, model: { displayName: t('committee.title') }, isRegeneration: false };
    announceReply(useChatStore.setState, useChatStore.getState, turn, summary);
  }
}
