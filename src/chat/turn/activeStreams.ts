import type { ActiveStream, ChatState } from '../chatState';

export function isCurrentStream(state: ChatState, conversationId: string, stream: ActiveStream): boolean {
  return state.streamingMap[conversationId] === stream;
}

/** The live replies without this one; unchanged when another one has taken its place. */
export function withoutStream(
  state: ChatState,
  conversationId: string,
  stream: ActiveStream,
): ChatState['streamingMap'] {
  if (!isCurrentStream(state, conversationId, stream)) return state.streamingMap;
  const { [conversationId]: _ended, ...others } = state.streamingMap;
  return others;
}

/** Ends replies that the store no longer holds, so nothing that they still say arrives there. */
export function abortStreams(streams: (ActiveStream | undefined)[]): void {
  for (const stream of streams) {
    stream?.desktopZibboActivity.stop();
    stream?.abort();
  }
}
