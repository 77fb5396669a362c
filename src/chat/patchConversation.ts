import type { Conversation } from '../foundation/records/conversation';
import type { ChatState } from './chatState';

type Patch = Partial<Conversation>;

/**
 * The list with one conversation changed. Without a change in value the list stays the same object, so that neither a
 * view is drawn nor a row written for nothing.
 */
export function patchConversation(
  { conversations }: Pick<ChatState, 'conversations'>,
  conversationId: string,
  patch: Patch | ((conversation: Conversation) => Patch),
): Pick<ChatState, 'conversations'> {
  const conversation = conversations.find((it) => it.id === conversationId);
  if (!conversation) return { conversations };
  const changes = typeof patch === 'function' ? patch(conversation) : patch;
  const isSame = Object.entries(changes).every(([key, value]) => conversation[key as keyof Conversation] === value);
  if (isSame) return { conversations };
  return { conversations: conversations.map((it) => (it === conversation ? { ...it, ...changes } : it)) };
}
