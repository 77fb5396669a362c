/*
 * Builds the requests that create a group, manage its members and pin its messages. Each call
 * derives its path from the conversation, takes its options from the session, and has
 * validateImResult parse the reply. Changes to members carry the caller's idempotency key, and
 * changes to an existing member also carry the revision they are based on. Pin replies are
 * compared with the request as well, through matchReply.
 */
import { apiClient } from '../../foundation/api/apiClient';
import { withQuery } from '../../foundation/api/withQuery';
import {
  groupMember,
  parseImGroupConversation,
  parseImGroupMemberMutation,
  parseImGroupMemberPage,
  parseImGroupPinMutation,
  parseImGroupPins,
  pin,
} from '../wire/conversations';
import type { ImSession } from './imInstallation';
import { assertPathId, conversationPath } from './imPaths';
import { buildImRequestOptions, validateImResult } from './imRequests';
import { leaveOutUnreadable } from './leaveOutUnreadable';
import { matchReply } from './matchReply';

/**
 * Limits what callers can assign at compile time. A role outside these two can't be passed when
 * adding a member or changing a role.
 */
type AssignableRole = 'member' | 'admin';

/**
 * The list readers are built once and shared by later calls. Each combines a page parser with the
 * parser for one entry.
 */
const readMembers = leaveOutUnreadable(parseImGroupMemberPage, { items: groupMember });
const readPins = leaveOutUnreadable(parseImGroupPins, { items: pin });

export const groupCalls = {
  createGroup(session: ImSession, group: { title: string; memberActorRefs: string[]; idempotencyKey: string }) {
    const body = { title: group.title, member_actor_refs: group.memberActorRefs };
    // The whole group object is passed on because it contains the idempotency key. The body is
    // built separately, so the key isn't part of it.
    const options = buildImRequestOptions(session, group);
    return validateImResult(apiClient.post(conversationPath('groups'), body, options), parseImGroupConversation);
  },

  groupMembers(
    session: ImSession,
    conversationId: string,
    { cursor, limit }: { cursor?: string; limit?: number } = {},
  ) {
    const path = withQuery(conversationPath(conversationId, 'members'), { cursor, limit });
    return validateImResult(apiClient.get(path, buildImRequestOptions(session)), readMembers);
  },

  addOrRejoinGroupMember(
    session: ImSession,
    conversationId: string,
    member: { actorRef: string; role: AssignableRole; idempotencyKey: string },
  ) {
    const path = conversationPath(conversationId, 'members');
    // The same request covers a new member and one who comes back, so the caller needn't know
    // which applies and sends no revision.
    const body = { actor_ref: member.actorRef, role: member.role };
    const options = buildImRequestOptions(session, member);
    return validateImResult(apiClient.post(path, body, options), parseImGroupMemberMutation);
  },

  setGroupMemberRole(
    session: ImSession,
    conversationId: string,
    actorId: string,
    change: { role: AssignableRole; baseRevision: string; idempotencyKey: string },
  ) {
    const path = conversationPath(conversationId, 'members', actorId);
    // The revision is the one the caller holds for this member. It isn't fetched here, so a caller
    // that keeps an old one sends an old one.
    const body = { role: change.role, base_revision: change.baseRevision };
    const options = buildImRequestOptions(session, change);
    return validateImResult(apiClient.patch(path, body, options), parseImGroupMemberMutation);
  },

  removeGroupMember(
    session: ImSession,
    conversationId: string,
    actorId: string,
    removal: { baseRevision: string; idempotencyKey: string },
  ) {
    const path = conversationPath(conversationId, 'members', actorId);
    const body = { base_revision: removal.baseRevision };
    const options = buildImRequestOptions(session, removal);
    // A removal has to state its base revision, so it needs the variant of DELETE that takes a
    // body.
    return validateImResult(apiClient.deleteWithBody(path, body, options), parseImGroupMemberMutation);
  },

  groupMessagePins(session: ImSession, conversationId: string, signal?: AbortSignal) {
    const path = pinPath(conversationId);
    const reply = apiClient.get(path, buildImRequestOptions(session, { signal }));
    // The comparison wraps readPins, so it sees the items that reader returns. One message from
    // another conversation fails the whole list, and an empty list passes.
    const parse = matchReply(
      readPins,
      ({ items }) => items.every(({ message }) => message.conversation_id === conversationId),
      'group_pins.items.message.conversation_id',
    );
    return validateImResult(reply, parse);
  },

  setGroupMessagePin(
    session: ImSession,
    conversationId: string,
    messageId: string,
    { pinned, idempotencyKey }: { pinned: boolean; idempotencyKey: string },
  ) {
    const path = pinPath(conversationId, messageId);
    const options = buildImRequestOptions(session, { idempotencyKey });
    // The wanted state picks the method on the same path: PUT pins, DELETE unpins. Neither sends a
    // body.
    const reply = pinned ? apiClient.put(path, undefined, options) : apiClient.delete(path, options);
    // Unpinning message m1 must be answered with m1 and pinned false. A reply with pinned true
    // fails, even though its id is right.
    const parse = matchReply(
      parseImGroupPinMutation,
      (mutation) => mutation.message_id === messageId && mutation.pinned === pinned,
      'group_pin_mutation',
      'must match request path and desired state',
    );
    return validateImResult(reply, parse);
  },
};

function pinPath(conversationId: string, messageId?: string): string {
  assertPathId(conversationId, 'conversation_id');
  // Tests for undefined and not for a falsy value, so an empty message id goes to the assertion
  // below and doesn't become the path of the whole list.
  if (messageId === undefined) return conversationPath(conversationId, 'pins');
  assertPathId(messageId, 'message_id');
  return conversationPath(conversationId, 'pins', messageId);
}
