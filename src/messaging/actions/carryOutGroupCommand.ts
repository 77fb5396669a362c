import { imApi } from '../client/imApi';
import type { ImSession } from '../client/imInstallation';
import { isGroup, messagesFeatures, withConversationFirst } from '../conversationList';
import type { ImGroupCommand, ImGroupCreateCommand } from '../durable/imGroupCommand';
import { imGroupCommandStore } from '../durable/imGroupCommandStore';
import { type ImScope, removedConversationSet, reportSyncFailure } from '../imRuntime';
import type { GetIm, ImGroupMemberWindow, SetIm } from '../imState';
import { EMPTY_MEMBER_WINDOW } from '../initialImState';
import type { ImGroupMember } from '../wire/conversations';
import { removeGroupCommand, settleGroupCommandFailure } from './groupCommandEntries';
import { refreshGroupConversation } from './groupConversation';
import { withInstallationRecovery } from './installationRecovery';

interface Store {
  get: GetIm;
  set: SetIm;
}

/** Makes the Group and answers its id. The people are looked up once; a retry invites the same ones. */
export async function carryOutCreate(
  { get, set }: Store,
  command: ImGroupCreateCommand,
  scope: ImScope,
): Promise<string | null> {
  let { session } = scope;
  const settle = (error: Parameters<typeof settleGroupCommandFailure>[4]) =>
    settleGroupCommandFailure(get, set, { ...scope, session }, command.id, error);

  let { memberActorRefs } = command;
  if (!memberActorRefs) {
    const found: string[] = [];
    for (const handle of command.memberHandles) {
      const result = await withInstallationRecovery(get, set, session, (it) => imApi.resolveActor(it, handle));
      if (get().session !== result.session || !messagesFeatures().groupsEnabled) return null;
      session = result.session;
      if (!result.reply.success) {
        await settle(result.reply.error);
        return null;
      }
      found.push(result.reply.data.actor_ref);
    }
    const frozen = await freeze({ get, set }, scope, () =>
      imGroupCommandStore.freezeCreateActorRefs(command.id, found),
    );
    if (!frozen?.memberActorRefs) return null;
    memberActorRefs = frozen.memberActorRefs;
  }

  const { title, idempotencyKey } = command;
  const body = { title, memberActorRefs, idempotencyKey };
  const { reply, session: answered } = await withInstallationRecovery(get, set, session, (it) =>
    imApi.createGroup(it, body),
  );
  if (get().session !== answered || !messagesFeatures().groupsEnabled) return null;
  if (!reply.success) {
    await settle(reply.error);
    return null;
  }
  await removeGroupCommand(get, set, scope, command.id);
  const group = reply.data;
  if (removedConversationSet.has(group.id)) return null;
  set((state) => withConversationFirst(state, group));
  return group.id;
}

/** Adds, promotes or removes somebody. */
export async function carryOutMemberCommand(
  { get, set }: Store,
  command: Exclude<ImGroupCommand, ImGroupCreateCommand>,
  scope: ImScope,
): Promise<boolean> {
  const { conversationId: id, idempotencyKey } = command;
  let { session } = scope;
  let actorRef = command.kind === 'member.add' ? command.actorRef : undefined;

  if (command.kind === 'member.add' && !actorRef) {
    const found = await withInstallationRecovery(get, set, session, (it) => imApi.resolveActor(it, command.handle));
    if (get().session !== found.session || !isOpenGroup(get, id)) return false;
    session = found.session;
    if (!found.reply.success) {
      await settleGroupCommandFailure(get, set, { ...scope, session }, command.id, found.reply.error);
      return false;
    }
    const { actor_ref } = found.reply.data;
    const frozen = await freeze({ get, set }, scope, () =>
      imGroupCommandStore.freezeMemberActorRef(command.id, actor_ref),
    );
    if (!frozen?.actorRef) return false;
    actorRef = frozen.actorRef;
  }

  const request = (it: ImSession) => {
    switch (command.kind) {
      case 'member.add':
        return imApi.addOrRejoinGroupMember(it, id, { actorRef: actorRef ?? '', role: command.role, idempotencyKey });
      case 'member.role':
        return imApi.setGroupMemberRole(it, id, command.actorId, command);
      case 'member.remove':
        return imApi.removeGroupMember(it, id, command.actorId, command);
    }
  };
  const { reply, session: answered } = await withInstallationRecovery(get, set, session, request);
  if (get().session !== answered || !isOpenGroup(get, id)) return false;
  const answeredScope = { ...scope, session: answered };

  if (!reply.success) {
    const { code } = reply.error;
    const isOutdated = code === 'REVISION_CONFLICT' && command.kind !== 'member.add';
    if (code === 'NOT_FOUND' || isOutdated) {
      await removeGroupCommand(get, set, answeredScope, command.id);
      // The Group may be gone, or only the member.
      if (code === 'NOT_FOUND') await refreshGroupConversation(get, set, answered, id);
      if (isOpenGroup(get, id)) void get().loadGroupMembers(id);
    } else {
      await settleGroupCommandFailure(get, set, answeredScope, command.id, reply.error);
    }
    return false;
  }
  await removeGroupCommand(get, set, answeredScope, command.id);
  const { member } = reply.data;
  changeMembers(set, id, ({ items }) => ({
    items: applyImGroupMemberMutation(items, member),
    status: 'ready',
    failure: null,
  }));
  if (command.kind !== 'member.role') await refreshGroupConversation(get, set, answered, id);
  return true;
}

async function freeze<Command>(
  { get, set }: Store,
  scope: ImScope,
  store: () => Promise<Command>,
): Promise<Command | null> {
  try {
    return await store();
  } catch {
    reportSyncFailure(get, set, scope, 'GROUP_OUTBOX_UNAVAILABLE');
    return null;
  }
}

export function isOpenGroup(get: GetIm, id: string): boolean {
  return messagesFeatures().groupsEnabled && isGroup(get().conversations[id]) && !removedConversationSet.has(id);
}

export function changeMembers(
  set: SetIm,
  id: string,
  change: (window: ImGroupMemberWindow) => Partial<ImGroupMemberWindow>,
) {
  set(({ groupMemberWindows }) => {
    const window = groupMemberWindows[id] ?? EMPTY_MEMBER_WINDOW;
    return { groupMemberWindows: { ...groupMemberWindows, [id]: { ...window, ...change(window) } } };
  });
}

/** By person; who has left is in no list. */
export function mergeImGroupMembers(
  current: readonly ImGroupMember[],
  incoming: readonly ImGroupMember[],
  replace: boolean,
): ImGroupMember[] {
  const members = new Map((replace ? incoming : [...current, ...incoming]).map((member) => [member.actor.id, member]));
  return [...members.values()].filter(({ state }) => state === 'active');
}

export function applyImGroupMemberMutation(current: readonly ImGroupMember[], member: ImGroupMember): ImGroupMember[] {
  return mergeImGroupMembers(current, [member], false);
}
