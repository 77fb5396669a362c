import { useChatStore } from '../../chat/chatStore';

/** Whether another message of the open conversation is being written: then this one waits with its own requests. */
export function useIsAnsweringElsewhere(messageId: string | null): boolean {
  return useChatStore(({ selectedConversationId, streamingMap }) => {
    const live = selectedConversationId ? streamingMap[selectedConversationId] : undefined;
    return live !== undefined && live.assistantMessageId !== messageId;
  });
}
