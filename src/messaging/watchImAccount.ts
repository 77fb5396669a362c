/*
 * Listens to the user store and keeps the Messages store in line with the signed-in account. A
 * change of account, or the loss of Messages, clears the whole store. Otherwise a changed feature
 * flag first drops that feature's conversations from memory and then deals with its stored data.
 * Deletions that are still running are kept in cleanUps under the session scope, so that switching
 * the feature back on can wait for them. Other changes can happen during such a wait, so the
 * scope, the owner and the flag are compared again before Messages is restarted or synced.
 */
import { signedInUserId } from '../foundation/account/signedInUserId';
import { useUserStore } from '../foundation/account/userStore';
import { isMessagingEnabled } from '../foundation/buildFlags';
import { useAppAreaStore } from '../places/appAreaStore';
import { forgetGroupCommands } from './actions/groupCommandEntries';
import { forgetConversations } from './actions/groupConversation';
import { isAgentDirect, isGroup, messagesFeatures } from './conversationList';
import { imGroupCommandStore } from './durable/imGroupCommandStore';
import { imOutboxStore } from './durable/imOutboxStore';
import { agentPeer } from './imPeers';
import { captureImScope, type ImScope, isCurrentScope, reportSyncFailure } from './imRuntime';
import { useImStore } from './imStore';
import { NO_AGENT_RUNS } from './initialImState';

type UserState = ReturnType<typeof useUserStore.getState>;

/** Stored data of a switched-off feature that is still being deleted. Only after that, the feature can return. */
const cleanUps = { groups: new Map<string, Promise<boolean>>(), agents: new Map<string, Promise<boolean>>() };

/**
 * Clears Messages when the account changes, and removes what the account may no longer use. Returns a function that
 * stops watching it.
 */
export function watchImAccount(): () => void {
  return useUserStore.subscribe((next, previous) => {
    const { ownerId } = useImStore.getState();
    if (shouldClearImStore({ ownerId, messagesAreaOpen: isMessagesOpen(), previous: of(previous), next: of(next) })) {
      useImStore.getState().clear();
      useAppAreaStore.getState().reset();
      // After a clear there is nothing left to switch, so the comparison of the flags is skipped.
      return;
    }
    const scope = captureImScope(useImStore.getState());
    // The flags in next belong to the account in next. They must not be applied to a store that
    // has no scope or still belongs to another account.
    if (!scope || scope.ownerId !== next.currentUser?.id) return;
    const before = previous.accountFeatures.messages;
    const now = next.accountFeatures.messages;
    // Losing execution alone stops the runs but keeps the conversations with Agents. Those are
    // dropped when agentsEnabled changes.
    if (before.agentExecutionEnabled && !now.agentExecutionEnabled) stopAgentRuns();
    if (before.agentsEnabled !== now.agentsEnabled) void switchAgents(scope, now.agentsEnabled);
    if (before.groupsEnabled !== now.groupsEnabled) void switchGroups(scope, now.groupsEnabled);
  });
}

interface AccountView {
  accountId: string | null;
  messagesAvailable: boolean;
}

/**
 * Signed out, it is enough that the store has an owner, that Messages is open or that it was
 * available before. Signed in, the owner must differ from the new account, or Messages must have
 * been lost. Owner 'a' with next account 'b' gives true; owner null with next account 'b' gives
 * false while Messages stays available.
 */
export function shouldClearImStore(change: {
  ownerId: string | null;
  messagesAreaOpen: boolean;
  previous: AccountView;
  next: AccountView;
}): boolean {
  const { ownerId, messagesAreaOpen, previous, next } = change;
  const hasLost = previous.messagesAvailable && !next.messagesAvailable;
  if (next.accountId === null) return ownerId !== null || messagesAreaOpen || hasLost;
  return (ownerId !== null && ownerId !== next.accountId) || hasLost;
}

const isMessagesOpen = () => useAppAreaStore.getState().area === 'messages';

function of(account: UserState): AccountView {
  const { isAuthenticated, accountFeatures } = account;
  return {
    accountId: signedInUserId(account),
    messagesAvailable: isMessagingEnabled(isAuthenticated, accountFeatures),
  };
}

function stopAgentRuns(): void {
  agentPeer().stopRuns();
  useImStore.setState(NO_AGENT_RUNS);
}

async function switchAgents(scope: ImScope, isEnabled: boolean): Promise<void> {
  // Collected before the store changes, because the same ids are needed later to delete the outbox
  // entries.
  const removed = idsOf(isAgentDirect);
  stopAgentRuns();
  forgetConversations(useImStore.getState, useImStore.setState, removed);
  await followSwitch(scope, cleanUps.agents, {
    isEnabled,
    isStill: () => messagesFeatures().agentsEnabled === isEnabled,
    failure: 'AGENT_OUTBOX_CLEANUP_FAILED',
    cleanUp: (isCurrent) => imOutboxStore.removeConversations(scope.session.scope, removed, isCurrent),
  });
}

/**
 * Drops the groups from memory whether the feature goes on or off, as switchAgents does for
 * Agents. The two directions part in followSwitch.
 */
async function switchGroups(scope: ImScope, isEnabled: boolean): Promise<void> {
  const removed = idsOf(isGroup);
  forgetGroupCommands();
  forgetConversations(useImStore.getState, useImStore.setState, removed);
  await followSwitch(scope, cleanUps.groups, {
    isEnabled,
    isStill: () => messagesFeatures().groupsEnabled === isEnabled,
    failure: 'GROUP_OUTBOX_CLEANUP_FAILED',
    async cleanUp(isCurrent) {
      // Both deletions count as one clean-up. If this one rejects, the outbox is not touched and
      // the shared failure code is reported.
      await imGroupCommandStore.removeScope(scope.session.scope, isCurrent);
      await imOutboxStore.removeConversations(scope.session.scope, removed, isCurrent);
    },
  });
}

interface Switch {
  isEnabled: boolean;
  /** False once the feature has been switched again. */
  isStill(): boolean;
  failure: string;
  cleanUp(isCurrent: () => boolean): Promise<void>;
}

/** Off: deletes the feature's stored commands. On: waits for that deletion, then restarts Messages. */
async function followSwitch(scope: ImScope, running: Map<string, Promise<boolean>>, change: Switch): Promise<void> {
  const key = scope.session.scope;
  const isCurrent = () => isCurrentScope(scope, useImStore.getState());
  if (change.isEnabled) {
    // Without an entry no deletion is running, which counts as clean. If the awaited deletion
    // fails, this is false and Messages is not restarted.
    const isClean = (await running.get(key)) ?? true;
    // During the wait the feature may have been switched again or the account may have changed.
    if (isClean && change.isStill() && useImStore.getState().ownerId === scope.ownerId) {
      await useImStore.getState().hydrate(scope.ownerId, true);
    }
    return;
  }
  // Both outcomes become a boolean, so that a switch-on waiting for this promise gets an answer
  // instead of a rejection.
  const cleaning = change.cleanUp(isCurrent).then(
    () => true,
    () => {
      reportSyncFailure(useImStore.getState, useImStore.setState, scope, change.failure);
      return false;
    },
  );
  // Stored before this branch first awaits, so that a switch-on directly after the switch-off
  // already finds it.
  running.set(key, cleaning);
  const isClean = await cleaning;
  // A later switch-off may have put its own promise under the same key. That one has to stay until
  // it settles.
  if (running.get(key) === cleaning) running.delete(key);
  if (isClean && isCurrent() && change.isStill()) void useImStore.getState().recoverDifference();
}

function idsOf(isWanted: typeof isGroup | typeof isAgentDirect): string[] {
  return Object.values(useImStore.getState().conversations)
    .filter((conversation) => isWanted(conversation))
    .map(({ id }) => id);
}
