import { useChatStore } from '../chat/chatStore';
import { isLeftToCloud } from '../mirror/messageSyncLog';

/** Longer than a model thinks and writes. What the cloud has not finished by then it never will. */
const LONGEST_REPLY_MS = 600_000;

/** Whether the open chat ends in a reply that broke off, of which the cloud may have the rest at any moment. */
export function isReplyAwaited(): boolean {
  const { selectedConversationId, messagesMap } = useChatStore.getState();
  const reply = messagesMap[selectedConversationId ?? '']?.at(-1);
  return reply !== undefined && isLeftToCloud(reply) && Date.now() - Date.parse(reply.createdAt) < LONGEST_REPLY_MS;
}
