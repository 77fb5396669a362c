import type { Message } from '../foundation/records/message';
import type { ChatSelectors, GetChat } from './chatStoreTypes';

// Always the same empty list: a new one each time would re-render the views that select it.
const NO_MESSAGES: Message[] = [];

export function chatSelectors(get: GetChat): ChatSelectors {
  return {
    isConversationStreaming: (conversationId) => Boolean(conversationId && get().streamingMap[conversationId]),
    isTitleGenerating: (conversationId) => conversationId in get().titleGenerationMap,
    getTitleGenerationProvider: (conversationId) => get().titleGenerationMap[conversationId]?.provider ?? null,
    totalUnreadCount: () => Object.keys(get().unreadConversations).length,
    currentMessages() {
      const { selectedConversationId, messagesMap } = get();
      return (selectedConversationId && messagesMap[selectedConversationId]) || NO_MESSAGES;
    },
  };
}
