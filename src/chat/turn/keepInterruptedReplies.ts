import type { StoreApi } from 'zustand';
import { isAnsweredByCloud } from '../../foundation/messageParts/isAnsweredByCloud';
import type { ChatStore } from '../chatStoreTypes';
import { replaceMessage } from '../replaceMessage';
import { abortStreams } from './activeStreams';

type Chat = Pick<StoreApi<ChatStore>, 'getState' | 'setState'>;

/** Stops replies when the window closes, so that they are stored with the text that has arrived. */
export function keepInterruptedReplies(chat: Chat): void {
  globalThis.window?.addEventListener?.('pagehide', () => teardownChatStreams(chat));
}

/** Stops the replies on the user's own keys, then aborts all other streams and drops waiting titles. */
export function teardownChatStreams(chat: Chat): void {
  stopOwnKeyReplies(chat);
  const streams = Object.values(chat.getState().streamingMap);
  chat.setState({ streamingMap: {}, titleGenerationMap: {} });
  abortStreams(streams);
}

/**
 * Stops all replies except those of the cloud, which finishes them itself: a partial reply must not replace the whole
 * one. If a reply was being regenerated, the earlier one is restored.
 */
export function stopOwnKeyReplies({ getState, setState }: Chat): void {
  const { streamingMap, messagesMap, stopStreaming } = getState();
  for (const [conversationId, { assistantMessageId, previousReply }] of Object.entries(streamingMap)) {
    const reply = messagesMap[conversationId]?.find((it) => it.id === assistantMessageId);
    if (reply && isAnsweredByCloud(reply)) continue;
    stopStreaming(conversationId);
    if (previousReply) setState((state) => replaceMessage(state, previousReply));
  }
}
