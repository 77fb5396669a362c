import type { Message } from '../../foundation/records/message';
import type { ActiveStream, ChatState } from '../chatState';

export function isCurrentStream(state: ChatState, conversationId: string, stream: ActiveStream): boolean {
  return state.streamingMap[conversationId] === stream;
}

/** Returns the reply that is being written in the conversation. */
export function findStreamingReply(
  { streamingMap, messagesMap }: Pick<ChatState, 'streamingMap' | 'messagesMap'>,
  conversationId: string,
): Message | undefined {
  const stream = streamingMap[conversationId];
  return stream && messagesMap[conversationId]?.findLast((it) => it.id === stream.assistantMessageId);
}

/** Returns the streams without this one, or unchanged if another stream has replaced it. */
export function withoutStream(
  state: ChatState,
  conversationId: string,
  stream: ActiveStream,
): ChatState['streamingMap'] {
  if (!isCurrentStream(state, conversationId, stream)) return state.streamingMap;
  const { [conversationId]: _ended, ...others } = state.streamingMap;
  return others;
}

/** Aborts streams that were already removed from the store, where later events would be ignored. */
export function abortStreams(streams: (ActiveStream | undefined)[]): void {
  for (const stream of streams) {
    stream?.desktopZibboActivity.stop();
    stream?.abort();
  }
}
