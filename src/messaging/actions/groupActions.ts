import { imApi } from '../client/imApi';
import { messagesFeatures } from '../conversationList';
import type {
  ImGroupAddCommand,
  ImGroupCreateCommand,
  ImGroupRemoveCommand,
  ImGroupRoleCommand,
} from '../durable/imGroupCommand';
import { imGroupCommandStore } from '../durable/imGroupCommandStore';
import { normalizeImGroupTitle } from '../durable/imText';
import { captureImScope, failureOf, isSameAccount } from '../imRuntime';
import type { GetIm, ImGroupActions, SetIm } from '../imState';
import { EMPTY_MEMBER_WINDOW } from '../initialImState';
import { createGroupCommandRecovery } from '../recovery/recoverGroupCommands';
import type { ImGroupMember } from '../wire/conversations';
import { carryOutCreate, carryOutMemberCommand, changeMembers, mergeImGroupMembers } from './carryOutGroupCommand';
import { IM_PAGE_LIMIT } from './conversationActions';
import { runGroupCommand } from './groupCommandEntries';
import { isOpenGroup, refreshGroupConversation } from './groupConversation';
import { groupPinActions } from './groupPinActions';
import { groupTimelineActions } from './groupTimelineActions';
import { withInstallationRecovery } from './installationRecovery';
import { memberLoadTokens } from './reconcilers';

const MAX_MEMBERS = 255;

export function groupActions(set: SetIm, get: GetIm): ImGroupActions {
  const store = { get, set };

  return {
    ...groupPinActions(set, get),
    ...groupTimelineActions(set, get),
    recoverGroupCommands: createGroupCommandRecovery(set, get),

    async resolveGroupParticipant(handle) {
      const { session } = get();
      const name = toHandle(handle);
      if (!session || !name || !messagesFeatures().groupsEnabled) return null;
      const { reply, session: answered } = await withInstallationRecovery(get, set, session, (it) =>
        imApi.resolveActor(it, name),
      );
      if (!isSameAccount(answered, get()) || !messagesFeatures().groupsEnabled) return null;
      if (!reply.success) set({ syncFailure: failureOf(reply) });
      return reply.success ? reply.data.actor : null;
    },

    async createGroup(name, handles) {
      const title = normalizeImGroupTitle(name);
      const memberHandles = distinctHandles(handles);
      const isSized = memberHandles.length >= 1 && memberHandles.length <= MAX_MEMBERS;
      if (!title || !isSized || !messagesFeatures().groupsEnabled) return null;
      const identity = [title, memberHandles.map((handle) => handle.toLocaleLowerCase())];
      const wish = { kind: 'create' as const, title, memberHandles };
      return runGroupCommand<ImGroupCreateCommand, string | null>(
        store,
        wish,
        identity,
        (command, scope) => carryOutCreate(store, command, scope),
        null,
      );
    },

    async loadGroupMembers(id, older = false) {
      const { session, conversations, groupMemberWindows } = get();
      const group = conversations[id];
      const window = groupMemberWindows[id] ?? EMPTY_MEMBER_WINDOW;
      if (!session || !isOpenGroup(get, id) || !group?.capabilities.includes('member.list')) return;
      if (window.status === 'loading' || (older && !(window.hasMore && window.nextCursor))) return;
      const token = memberLoadTokens.begin(id);
      changeMembers(set, id, () => ({ status: 'loading', failure: null }));
      const query = { cursor: (older && window.nextCursor) || undefined, limit: IM_PAGE_LIMIT };
      const { reply, session: answered } = await withInstallationRecovery(get, set, session, (it) =>
        imApi.groupMembers(it, id, query),
      );
      if (!memberLoadTokens.owns(id, token) || get().session !== answered || !isOpenGroup(get, id)) return;
      if (!reply.success) {
        if (reply.error.code === 'NOT_FOUND') await refreshGroupConversation(get, set, answered, id);
        if (isOpenGroup(get, id)) changeMembers(set, id, () => ({ status: 'error', failure: failureOf(reply) }));
        return;
      }
      const { items, next_cursor, has_more } = reply.data;
      changeMembers(set, id, (held) => ({
        items: mergeImGroupMembers(held.items, items, !older),
        nextCursor: next_cursor || null,
        hasMore: has_more,
        status: 'ready',
        failure: null,
      }));
    },

    async addGroupMember(id, handle, role = 'member') {
      const name = toHandle(handle);
      const capabilities = get().conversations[id]?.capabilities ?? [];
      const mayInvite = capabilities.includes('member.invite');
      const mayAssign = role !== 'admin' || capabilities.includes('member.role.manage');
      if (!name || !isOpenGroup(get, id) || !mayInvite || !mayAssign) return false;
      const wish = { kind: 'member.add' as const, conversationId: id, handle: name, role };
      return runGroupCommand<ImGroupAddCommand, boolean>(
        store,
        wish,
        [id, name.toLocaleLowerCase(), role],
        (command, scope) => carryOutMemberCommand(store, command, scope),
        false,
      );
    },

    async setGroupMemberRole(id, actorId, role) {
      const member = manageableMember(get, id, actorId, 'member.role.manage');
      if (!member) return false;
      if (member.role === role) {
        // Another role may have been chosen before, and be waiting for the connection.
        const scope = get().session?.scope ?? '';
        return imGroupCommandStore.removeRoleChanges(scope, id, actorId).then(
          () => true,
          () => false,
        );
      }
      const baseRevision = member.revision;
      return runGroupCommand<ImGroupRoleCommand, boolean>(
        store,
        { kind: 'member.role', conversationId: id, actorId, role, baseRevision },
        [id, actorId, role, baseRevision],
        (command, scope) => carryOutMemberCommand(store, command, scope),
        false,
      );
    },

    async removeGroupMember(id, actorId) {
      const member = manageableMember(get, id, actorId, 'member.remove');
      if (!member) return false;
      const baseRevision = member.revision;
      return runGroupCommand<ImGroupRemoveCommand, boolean>(
        store,
        { kind: 'member.remove', conversationId: id, actorId, baseRevision },
        [id, actorId, baseRevision],
        (command, scope) => carryOutMemberCommand(store, command, scope),
        false,
      );
    },
  };
}

function manageableMember(
  get: GetIm,
  id: string,
  actorId: string,
  capability: ImGroupMember['capabilities'][number],
): ImGroupMember | null {
  if (!captureImScope(get()) || !isOpenGroup(get, id)) return null;
  const member = get().groupMemberWindows[id]?.items.find(({ actor }) => actor.id === actorId);
  return member?.state === 'active' && member.capabilities.includes(capability) ? member : null;
}

const toHandle = (typed: string) => typed.trim().replace(/^@/, '');

/** Removes duplicates and sorts the handles, so that the order in which they were typed doesn't matter. */
function distinctHandles(typed: readonly string[]): string[] {
  const handles = new Map(
    typed
      .map(toHandle)
      .filter(Boolean)
      .map((handle) => [handle.toLocaleLowerCase(), handle]),
  );
  return [...handles.values()].sort((a, b) => a.localeCompare(b, undefined, { sensitivity: 'base' }));
}
