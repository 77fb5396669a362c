/*
 * Turns stored records into plain objects for responses. The maps and sets that name other people
 * are taken out and replaced by counts and by flags about the user `me`. Discussions and replies
 * share reactionView, and repliesOf supplies the replies in the order of reading.
 */
import type { CommunityData, Discussion, Reply, Space } from './communityData';

// The records as a particular user receives them.

export function spaceView({ discussions }: CommunityData, space: Space, me: string) {
  const { members, ...rest } = space;
  const level = members.get(me) ?? null;
  return {
    ...rest,
    is_official: true,
    discussion_count: discussions.count("value ->> 'spaceId' = ?", space.id),
    joined: level !== null,
    member_count: members.size,
    role: level === null ? null : 'member',
    notification_level: level,
  };
}

export function discussionView(community: CommunityData, discussion: Discussion, me: string) {
  const { reactions, savedBy, spaceId, ...rest } = discussion;
  const space = spaceId ? community.spaces.get(spaceId) : undefined;
  const replies = community.repliesTo(discussion.id);
  // A discussion outside of any space is open to everyone, so the viewer counts as a member but
  // has no role.
  const isMember = space?.members.has(me) ?? true;
  return {
    ...rest,
    is_locked: false,
    space: space ? { id: space.id, name: space.name, icon: space.icon } : null,
    viewer_is_member: isMember,
    viewer_role: isMember && space ? 'member' : null,
    reply_count: replies.size,
    last_activity_at: replies.find('TRUE ORDER BY created_at DESC LIMIT 1')[0]?.created_at ?? discussion.created_at,
    save_count: savedBy.size,
    viewer_has_saved: savedBy.has(me),
    ...reactionView(reactions, me),
  };
}

export function replyView({ reactions, discussionId, parentId, ai, ...rest }: Reply, me: string) {
  return {
    ...rest,
    discussion_id: discussionId,
    parent_reply_id: parentId,
    actor_type: ai ? 'assistant' : 'user',
    ...(ai && { disclosure: ai.disclosure, model_name: 'DeepSeek V4 Flash' }),
    ...reactionView(reactions, me),
  };
}

export function reactionView(reactions: Map<string, Set<string>>, me: string) {
  // A reaction that everyone has withdrawn stays with a count of 0. Two likes and an empty heart
  // give a total of 2 and the counts like 2, heart 0.
  const counts = [...reactions].map(([name, people]) => [name, people.size] as const);
  return {
    reaction_count: counts.reduce((sum, [, count]) => sum + count, 0),
    reaction_counts: Object.fromEntries(counts),
    viewer_reactions: [...reactions].filter(([, people]) => people.has(me)).map(([name]) => name),
  };
}

/** Oldest first. */
export function repliesOf({ repliesTo }: CommunityData, discussionId: string): Reply[] {
  // The position decides between replies of the same millisecond, so their order does not vary
  // between requests.
  return repliesTo(discussionId).find('TRUE ORDER BY created_at, position');
}
