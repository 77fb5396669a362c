/*
 * Builds the part of the chat state that remains once some conversations are removed, as fresh
 * objects that can be merged into the store in one update.
 */
import type { ChatState } from './chatState';

type PerConversation = Pick<
  ChatState,
  | 'conversations'
  | 'messagesMap'
  | 'streamingMap'
  | 'titleGenerationMap'
  | 'conversationContextMap'
  | 'unreadConversations'
>;

/** Everything that the store holds by conversation, without these conversations. */
export function withoutConversations(state: ChatState, ids: string[]): PerConversation {
  // The selected conversation isn't part of the result, so a caller that removes it has to change
  // the selection itself.
  return {
    conversations: state.conversations.filter((it) => !ids.includes(it.id)),
    messagesMap: omit(state.messagesMap, ids),
    streamingMap: omit(state.streamingMap, ids),
    titleGenerationMap: omit(state.titleGenerationMap, ids),
    conversationContextMap: omit(state.conversationContextMap, ids),
    unreadConversations: omit(state.unreadConversations, ids),
  };
}

function omit<Value>(map: Record<string, Value>, keys: string[]): Record<string, Value> {
  // Ids without an entry are ignored.
  return Object.fromEntries(Object.entries(map).filter(([key]) => !keys.includes(key)));
}
