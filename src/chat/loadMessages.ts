import { chatServices } from './chatServices';

/** Brings the messages of a conversation into the store. Without them the conversation still works, so this never fails. */
export async function loadMessages(conversationId: string): Promise<void> {
  try {
    await chatServices().loadMessages(conversationId);
  } catch (error) {
    console.error(`[chat-store] Could not load the messages of ${conversationId}:`, error);
  }
}
