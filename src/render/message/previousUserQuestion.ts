import { useChatStore } from '../../chat/chatStore';
import { questionText } from '../../chat/context/pastedBlocks';

/** Returns the user's last question before the given message, or null. */
export function previousUserQuestion(conversationId: string, messageId: string): string | null {
  const messages = useChatStore.getState().messagesMap[conversationId] ?? [];
  const index = messages.findIndex((message) => message.id === messageId);
  const question = messages.slice(0, Math.max(0, index)).findLast((message) => message.role === 'user');
  return (question && questionText(question)) || null;
}
