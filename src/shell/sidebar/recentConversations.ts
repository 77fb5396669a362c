import type { Conversation } from '../../foundation/records/conversation';

export interface RecentConversations {
  pinned: Conversation[];
  recent: Conversation[];
}

/** What the sidebar lists, the latest change first. Other places show what belongs to a project or a notebook. */
export function listRecentConversations(conversations: readonly Conversation[]): RecentConversations {
  const listed = conversations
    .filter(({ archived, ephemeral, projectId, notebookId }) => !archived && !ephemeral && !projectId && !notebookId)
    .map((conversation) => ({ conversation, time: Date.parse(conversation.updatedAt) || 0 }))
    .sort((a, b) => b.time - a.time)
    .map(({ conversation }) => conversation);
  return { pinned: listed.filter(({ pinned }) => pinned), recent: listed.filter(({ pinned }) => !pinned) };
}
