import { useChatStore } from '../chat/chatStore';
import type { Conversation } from '../foundation/records/conversation';

/**
 * Puts conversations that no notebook lists any longer back into the list of all conversations. Otherwise they would be
 * in none.
 */
export function releaseConversations(isReleased: (conversation: Conversation, notebookId: string) => boolean): void {
  const { conversations } = useChatStore.getState();
  const released = conversations.filter((it) => it.notebookId && isReleased(it, it.notebookId));
  if (released.length === 0) return;
  useChatStore.setState({
    conversations: conversations.map((it) => (released.includes(it) ? { ...it, notebookId: null } : it)),
  });
}
