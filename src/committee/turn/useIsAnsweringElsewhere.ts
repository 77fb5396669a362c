import { useChatStore } from '../../chat/chatStore';

/** Whether another reply of the open conversation is being written. Until that ends, this one can't send requests. */
export function useIsAnsweringElsewhere(messageId: string | null): boolean {
  return useChatStore(({ selectedConversationId, streamingMap }) => {
    const live = selectedConversationId ? streamingMap[selectedConversationId] : undefined;
    return live !== undefined && live.assistantMessageId !== messageId;
  });
}
