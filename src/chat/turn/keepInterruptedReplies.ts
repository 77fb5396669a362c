import type { StoreApi } from 'zustand';
import { isAnsweredByCloud } from '../../foundation/messageParts/isAnsweredByCloud';
import type { ChatStore } from '../chatStoreTypes';
import { replaceMessage } from '../replaceMessage';
import { abortStreams } from './activeStreams';

type Chat = Pick<StoreApi<ChatStore>, 'getState' | 'setState'>;

/** A reply that streams while the window closes is stored with the text that has arrived. */
export function keepInterruptedReplies(chat: Chat): void {
  globalThis.window?.addEventListener?.('pagehide', () => teardownChatStreams(chat));
}

/** Keeps what can be kept, and hangs up: nobody is left to take the rest. */
export function teardownChatStreams(chat: Chat): void {
  stopOwnKeyReplies(chat);
  const streams = Object.values(chat.getState().streamingMap);
  chat.setState({ streamingMap: {}, titleGenerationMap: {} });
  abortStreams(streams);
}

/**
 * Ends the replies that nobody could go on with, as stopped ones. The cloud finishes its replies without us, and a half of
 * one must not take the place of the whole; nor may the half of a new answer that of the old one.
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
