import { withoutKeys } from '../../foundation/withoutKeys';
import type { ChatState } from '../chatState';

type PerConversation = Pick<
  ChatState,
  | 'conversations'
  | 'messagesMap'
  | 'streamingMap'
  | 'titleGenerationMap'
  | 'conversationContextMap'
  | 'unreadConversations'
  | 'openArtifact'
>;

/** Returns all state that the store holds per conversation, without the given ones. */
export function withoutConversations(state: ChatState, ids: string[]): PerConversation {
  const { openArtifact } = state;
  return {
    conversations: state.conversations.filter((it) => !ids.includes(it.id)),
    messagesMap: withoutKeys(state.messagesMap, ids),
    streamingMap: withoutKeys(state.streamingMap, ids),
    titleGenerationMap: withoutKeys(state.titleGenerationMap, ids),
    conversationContextMap: withoutKeys(state.conversationContextMap, ids),
    unreadConversations: withoutKeys(state.unreadConversations, ids),
    // Otherwise the artifact panel would reopen beside the next conversation.
    openArtifact: openArtifact && ids.includes(openArtifact.conversationId) ? null : openArtifact,
  };
}
