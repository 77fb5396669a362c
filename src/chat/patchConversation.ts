import type { Conversation } from '../foundation/records/conversation';
import type { ChatState } from './chatState';

type Patch = Partial<Conversation>;

/**
 * Returns the list with one conversation changed. Fields that are undefined stay as they are. If no value changes, the
 * list stays the same object, which avoids needless rendering and database writes.
 */
export function patchConversation(
  { conversations }: Pick<ChatState, 'conversations'>,
  conversationId: string,
  patch: Patch | ((conversation: Conversation) => Patch),
): Pick<ChatState, 'conversations'> {
  const conversation = conversations.find((it) => it.id === conversationId);
  if (!conversation) return { conversations };
  const wanted = typeof patch === 'function' ? patch(conversation) : patch;
  const changes = Object.entries(wanted).filter(
    ([key, value]) => value !== undefined && value !== conversation[key as keyof Conversation],
  );
  if (changes.length === 0) return { conversations };
  const changed = { ...conversation, ...Object.fromEntries(changes) };
  return { conversations: conversations.map((it) => (it === conversation ? changed : it)) };
}
