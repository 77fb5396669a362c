/*
 * Maps the community's endpoints to typed calls. The methods build a path with `path` or
 * `reactionPath`, add scope, filter and paging values through `withQuery`, and hand the request to
 * `apiClient`; `streamAIReply` comes from its own module. The interfaces describe what the server
 * sends, but nothing here checks a response against them. No state is kept, so callers hold the
 * results and merge later answers into them.
 */
import { apiClient } from './apiClient';
import { streamAIReply } from './communityStream';
import type { SentOnce } from './createOnce';
import { type PageParams, type ServerPage, withQuery } from './withQuery';

// The server's records have more fields than these, which are kept and sent back unchanged.

export interface CommunityActor {
  user_id: string;
  display_name: string;
  avatar_url: string | null;
}

/**
 * The calls that join, leave or change a membership return a whole space too, so a caller gets
 * `joined`, `role` and `member_count` without a second request.
 */
export interface CommunitySpace {
  id: string;
  name: string;
  description: string;
  /** An emoji. */
  icon: string;
  is_official: boolean;
  discussion_count: number;
  joined: boolean;
  member_count: number;
  role: 'member' | 'moderator' | null;
  /** Null means "all". */
  notification_level: string | null;
}

export interface CommunityBootstrap {
  joined_spaces: CommunitySpace[];
  featured_spaces: CommunitySpace[];
  unread_count: number;
  /**
   * `default_model` may be null even while `enabled` is true, so check the two separately.
   */
  capabilities: { ai: { enabled: boolean; supports_summary: boolean; default_model: string | null } };
}

/**
 * Shared by discussions and replies, and also the whole result of `react` and `unreact`. That
 * result can therefore be spread over either kind of record.
 */
export interface Reactions {
  reaction_count: number;
  reaction_counts: Record<string, number>;
  /**
   * A list, because a viewer can have several different reactions on one target.
   */
  viewer_reactions: string[];
}

export interface CommunityDiscussion extends Reactions {
  id: string;
  title: string;
  body: string;
  actor: CommunityActor;
  created_at: string;
  edited_at: string | null;
  is_locked: boolean;
  /**
   * Handle null here: `createDiscussion` can also post without a space.
   */
  space: { id: string; name: string; icon: string } | null;
  viewer_is_member: boolean;
  viewer_role: CommunitySpace['role'];
  reply_count: number;
  last_activity_at: string;
  save_count: number;
  viewer_has_saved: boolean;
  /**
   * May be missing or null, and `messages` is untyped, so check each message before use.
   */
  artifact?: { id: string; messages?: unknown[] } | null;
}

export interface CommunityReply extends Reactions {
  id: string;
  discussion_id: string;
  body: string;
  /** "assistant" for AI replies. */
  actor_type: string;
  actor: CommunityActor;
  /**
   * Replies arrive in pages, so the parent with this id isn't necessarily loaded yet.
   */
  parent_reply_id: string | null;
  created_at: string;
  edited_at: string | null;
  /** Only set for AI replies: what the reply is based on, and which model wrote it. */
  disclosure?: CommunityDisclosure | null;
  model_name?: string | null;
}

/**
 * Both fields are optional, so an empty object is valid, too.
 */
export interface CommunityDisclosure {
  context_scope?: string;
  context_reply_count?: number;
}

/**
 * `reply` may be missing or null whatever `status` says. Since `status` is a plain string, the
 * compiler doesn't notice a misspelled comparison.
 */
interface CommunityAIStatus {
  ai: { status: string; disclosure: CommunityDisclosure | null; model_name: string; model_id: string };
  reply?: CommunityReply | null;
}

export interface CommunityNotification {
  id: string;
  type: string;
  title: string;
  body: string;
  is_read: boolean;
  created_at: string;
  discussion_id: string | null;
}

/**
 * An entry of the list that `blocks` returns. `block` and `unblock` respond with a flat `user_id`
 * instead, so compare that with `actor.user_id`.
 */
export interface CommunityBlock {
  actor: CommunityActor;
  created_at: string;
}

interface NewDiscussion {
  title: string;
  body: string;
  artifact?: unknown;
}

interface NewReply {
  body: string;
  parent_reply_id?: string;
  mentions_zibbo?: boolean;
}

/**
 * Picked from the discussion's own fields, so that the result of saving or unsaving can be spread
 * over a loaded discussion.
 */
type SavedState = Pick<CommunityDiscussion, 'viewer_has_saved' | 'save_count'>;
type BlockState = { user_id: string; is_blocked: boolean };

/**
 * Singular names for callers; `reactionPath` turns them into the plural path segments.
 */
export type ReactionTarget = 'discussion' | 'reply';

/**
 * Joining, saving, reacting and blocking use PUT, and their opposites use DELETE on the same path.
 * A call thus names the wanted state instead of flipping the present one. Nothing here catches an
 * error, so whatever `apiClient` throws reaches the caller.
 */
export const communityApi = {
  bootstrap() {
    return apiClient.get<CommunityBootstrap>(path('bootstrap'));
  },

  // The server's name for `spaceId` is `space_id`. The default `{}` allows a call with the scope
  // alone.
  feed(scope: string, { spaceId, cursor, limit }: PageParams & { spaceId?: string } = {}) {
    return apiClient.get<ServerPage<CommunityDiscussion>>(
      withQuery(path('feed'), { scope, space_id: spaceId, cursor, limit }),
    );
  },

  spaces(scope: string, { cursor, limit }: PageParams = {}) {
    return apiClient.get<ServerPage<CommunitySpace>>(withQuery(path('spaces'), { scope, cursor, limit }));
  },

  space(id: string) {
    return apiClient.get<CommunitySpace>(path('spaces', id));
  },

  joinSpace(id: string) {
    return apiClient.put<CommunitySpace>(path('spaces', id, 'membership'));
  },

  leaveSpace(id: string) {
    return apiClient.delete<CommunitySpace>(path('spaces', id, 'membership'));
  },

  // `level` can't be null, although `notification_level` can be null in a space that was read.
  updateMembership(id: string, level: string) {
    return apiClient.patch<CommunitySpace>(path('spaces', id, 'membership'), { notification_level: level });
  },

  discussions(spaceId: string, { cursor, limit }: PageParams = {}) {
    return apiClient.get<ServerPage<CommunityDiscussion>>(
      withQuery(path('spaces', spaceId, 'discussions'), { cursor, limit }),
    );
  },

  /** Call this through `createOnce`, like `createReply`. */
  createDiscussion(spaceId: string | null | undefined, body: NewDiscussion, options?: SentOnce) {
    // Null, undefined and an empty id all choose the path without a space. For example, "s1" posts
    // to `/v1/community/spaces/s1/discussions`, and null to `/v1/community/discussions`. Without
    // this case, an empty id would leave an empty segment in the path.
    const target = spaceId ? path('spaces', spaceId, 'discussions') : path('discussions');
    return apiClient.post<CommunityDiscussion>(target, body, options);
  },

  discussion(id: string) {
    return apiClient.get<CommunityDiscussion>(path('discussions', id));
  },

  // Sends `body` as it is. Its type is just `object`, so the compiler doesn't check the field
  // names.
  updateDiscussion(id: string, body: object) {
    return apiClient.patch<CommunityDiscussion>(path('discussions', id), body);
  },

  deleteDiscussion(id: string) {
    return apiClient.delete<void>(path('discussions', id));
  },

  replies(discussionId: string, { cursor, limit }: PageParams = {}) {
    return apiClient.get<ServerPage<CommunityReply>>(
      withQuery(path('discussions', discussionId, 'replies'), { cursor, limit }),
    );
  },

  // Each call is another POST, so a plain retry could create a second reply. `options` passes on
  // what `createOnce` supplies.
  createReply(discussionId: string, body: NewReply, options?: SentOnce) {
    return apiClient.post<CommunityReply>(path('discussions', discussionId, 'replies'), body, options);
  },

  // Takes the bare text and wraps it in `body`, unlike `updateDiscussion`, which expects the whole
  // object.
  updateReply(replyId: string, text: string) {
    return apiClient.patch<CommunityReply>(path('replies', replyId), { body: text });
  },

  deleteReply(replyId: string) {
    return apiClient.delete<void>(path('replies', replyId));
  },

  react(kind: ReactionTarget, targetId: string, reaction: string) {
    return apiClient.put<Reactions>(reactionPath(kind, targetId, reaction));
  },

  unreact(kind: ReactionTarget, targetId: string, reaction: string) {
    return apiClient.delete<Reactions>(reactionPath(kind, targetId, reaction));
  },

  saveDiscussion(id: string) {
    return apiClient.put<SavedState>(path('discussions', id, 'saved'));
  },

  unsaveDiscussion(id: string) {
    return apiClient.delete<SavedState>(path('discussions', id, 'saved'));
  },

  notifications({ cursor, limit }: PageParams = {}) {
    return apiClient.get<ServerPage<CommunityNotification>>(withQuery(path('notifications'), { cursor, limit }));
  },

  unreadCount() {
    return apiClient.get<{ unread_count: number }>(path('notifications', 'unread-count'));
  },

  // The request field is `read`, while the record that comes back in lists calls it `is_read`.
  readNotification(id: string) {
    return apiClient.patch<void>(path('notifications', id), { read: true });
  },

  readAllNotifications() {
    return apiClient.post<void>(path('notifications', 'read-all'));
  },

  report(body: object) {
    return apiClient.post<void>(path('reports'), body);
  },

  // The reports are typed as unknown, so callers must narrow each one before they read its fields.
  moderationReports(status: string, { cursor, limit }: PageParams = {}) {
    return apiClient.get<ServerPage<unknown>>(withQuery(path('moderation', 'reports'), { status, cursor, limit }));
  },

  communityModerators() {
    return apiClient.get(path('moderation', 'moderators'));
  },

  moderationReport(id: string) {
    return apiClient.get(path('moderation', 'reports', id));
  },

  claimModerationReport(id: string) {
    return apiClient.post(path('moderation', 'reports', id, 'claim'));
  },

  reviewModerationReport(id: string, note: string) {
    return apiClient.patch(path('moderation', 'reports', id, 'review'), { internal_note: note });
  },

  reassignModerationReport(id: string, reviewerId: string, note: string) {
    const body = { reviewer_id: reviewerId, internal_note: note };
    return apiClient.post(path('moderation', 'reports', id, 'reassign'), body);
  },

  // `action` is any string here, so a wrong one is noticed by the server at the earliest.
  // Dismissing has a path of its own and takes no action.
  resolveModerationReport(id: string, action: string, note: string) {
    return apiClient.post(path('moderation', 'reports', id, 'resolve'), { action, internal_note: note });
  },

  dismissModerationReport(id: string, note: string) {
    return apiClient.post(path('moderation', 'reports', id, 'dismiss'), { internal_note: note });
  },

  block(userId: string) {
    return apiClient.put<BlockState>(path('blocks', userId));
  },

  blocks({ cursor, limit }: PageParams = {}) {
    return apiClient.get<ServerPage<CommunityBlock>>(withQuery(path('blocks'), { cursor, limit }));
  },

  unblock(userId: string) {
    return apiClient.delete<BlockState>(path('blocks', userId));
  },

  // Gives the status at one moment. A caller that waits for the reply must ask again.
  aiStatus(id: string) {
    return apiClient.get<CommunityAIStatus>(path('ai-replies', id));
  },

  streamAIReply,
};

/**
 * Encodes each part on its own, so a slash within an id can't add a segment: `path('spaces',
 * 'a/b')` gives `/v1/community/spaces/a%2Fb`. Pass segments separately, because a joined
 * "spaces/a" would be encoded as one. The methods above may use this constant before its
 * declaration, since they run only after the module has loaded.
 */
const path = (...parts: string[]) => `/v1/community/${parts.map(encodeURIComponent).join('/')}`;

/**
 * The reaction is a path segment, so an emoji is percent-encoded: 👍 on reply "r1" gives
 * `/v1/community/replies/r1/reactions/%F0%9F%91%8D`.
 */
const reactionPath = (kind: ReactionTarget, targetId: string, reaction: string) =>
  path(kind === 'discussion' ? 'discussions' : 'replies', targetId, 'reactions', reaction);
