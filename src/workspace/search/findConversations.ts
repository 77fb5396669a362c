import type { Conversation } from '../../foundation/records/conversation';

const SEARCH_RESULT_LIMIT = 20;

/** The first conversations whose title contains the query, whatever its case. */
export function findConversations(conversations: readonly Conversation[], query: string): Conversation[] {
  const wanted = query.trim().toLowerCase();
  const found: Conversation[] = [];
  if (!wanted) return found;
  for (const conversation of conversations) {
    const { archived, ephemeral, title } = conversation;
    if (archived || ephemeral || !title.toLowerCase().includes(wanted)) continue;
    found.push(conversation);
    if (found.length === SEARCH_RESULT_LIMIT) break;
  }
  return found;
}
