/** Brings the messages of a conversation into the store. Without them the conversation still works, so this never fails. */
export async function loadMessages(conversationId: string): Promise<void> {
  try {
    // Loaded on first use: the persistence folder is built on this one.
    const { loadMessagesForConversation } = await import('../persistence/loadMessagesForConversation');
    await loadMessagesForConversation(conversationId);
  } catch (error) {
    console.error(`[chat-store] Could not load the messages of ${conversationId}:`, error);
  }
}
