import { chatServices } from './chatServices';
import type { SetChat } from './chatStoreTypes';

/** Loads the messages of a conversation into the store, or marks the conversation as unreadable there. */
export async function loadMessages(set: SetChat, conversationId: string): Promise<void> {
  let isUnreadable = false;
  try {
    await chatServices().loadMessages(conversationId);
  } catch (error) {
    console.error(`[chat-store] Could not load the messages of ${conversationId}:`, error);
    isUnreadable = true;
  }
  set(({ unreadableConversations: { [conversationId]: wasUnreadable = false, ...others }, messagesMap }) => {
    // Messages that are already loaded stay usable.
    if (isUnreadable && !messagesMap[conversationId]) {
      return { unreadableConversations: { ...others, [conversationId]: true } };
    }
    return wasUnreadable ? { unreadableConversations: others } : {};
  });
  set(({ latestMessages: { [conversationId]: shown, ...others } }) => (shown ? { latestMessages: others } : {}));
}
