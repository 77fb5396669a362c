import type { Conversation } from '../../foundation/records/conversation';
import { isListedThread } from '../../workspace/pages/isListedThread';

interface RecentConversations {
  pinned: Conversation[];
  recent: Conversation[];
  /** Whether the list of all conversations has entries. Unlike the sidebar, it includes those of projects. */
  hasAny: boolean;
}

/** Returns the conversations for the sidebar, the latest change first. */
export function listRecentConversations(conversations: readonly Conversation[]): RecentConversations {
  const all = conversations.filter(isListedThread);
  const listed = all
    .filter(({ projectId }) => !projectId)
    .map((conversation) => ({ conversation, time: Date.parse(conversation.updatedAt) || 0 }))
    .sort((a, b) => b.time - a.time)
    .map(({ conversation }) => conversation);
  return {
    pinned: listed.filter(({ pinned }) => pinned),
    recent: listed.filter(({ pinned }) => !pinned),
    hasAny: all.length > 0,
  };
}
