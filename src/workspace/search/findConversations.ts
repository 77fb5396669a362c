import type { Conversation } from '../../foundation/records/conversation';

const SEARCH_RESULT_LIMIT = 20;

/**
 * Returns the conversations whose title contains the query, ignoring case. The latest change comes first, and archived
 * ones last.
 */
export function findConversations(conversations: readonly Conversation[], query: string): Conversation[] {
  const wanted = query.trim().toLowerCase();
  if (!wanted) return [];
  return conversations
    .filter(({ ephemeral, title }) => !ephemeral && title.toLowerCase().includes(wanted))
    .map((conversation) => ({ conversation, time: Date.parse(conversation.updatedAt) || 0 }))
    .sort(
      (a, b) => Number(Boolean(a.conversation.archived)) - Number(Boolean(b.conversation.archived)) || b.time - a.time,
    )
    .slice(0, SEARCH_RESULT_LIMIT)
    .map(({ conversation }) => conversation);
}
