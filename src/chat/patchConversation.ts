import type { Conversation } from '../foundation/records/conversation';
import type { ChatState } from './chatState';

type Patch = Partial<Conversation>;

/**
 * The list with one conversation changed; undefined leaves a field as it is. Without a change in value the list stays the
 * same object, so that neither a view is drawn nor a row written for nothing.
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
