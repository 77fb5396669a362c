import type { Conversation } from '../../foundation/records/conversation';

const SEARCH_RESULT_LIMIT = 20;

/** Returns the first conversations whose title contains the query, ignoring case. Archived ones come last. */
export function findConversations(conversations: readonly Conversation[], query: string): Conversation[] {
  const wanted = query.trim().toLowerCase();
  const found: Conversation[] = [];
  const archivedOnes: Conversation[] = [];
  if (!wanted) return found;
  for (const conversation of conversations) {
    const { archived, ephemeral, title } = conversation;
    if (ephemeral || !title.toLowerCase().includes(wanted)) continue;
    (archived ? archivedOnes : found).push(conversation);
    if (found.length === SEARCH_RESULT_LIMIT) break;
  }
  return [...found, ...archivedOnes].slice(0, SEARCH_RESULT_LIMIT);
}
