/** Puts a conversation's messages into the chat store. Never fails; calls for one conversation share one load. */
export async function loadMessagesForConversation(_conversationId: string): Promise<void> {
  throw new Error('loadMessagesForConversation is not built yet');
}
