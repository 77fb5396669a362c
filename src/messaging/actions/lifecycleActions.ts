import { isOnline } from '../../foundation/api/connection';
import { imApi } from '../client/imApi';
import { clearImInstallationSession, ensureImInstallation, type ImSession } from '../client/imInstallation';
import { clearImMediaAccessCache } from '../client/mediaAccessCache';
import { messagesFeatures, withConversations } from '../conversationList';
import { agentPeer } from '../imPeers';
import { beginImEpoch, failureOf, imStoreEpoch, removedConversationSet } from '../imRuntime';
import type { GetIm, ImLifecycleActions, ImState, SetIm } from '../imState';
import { INITIAL_IM_STATE, NO_AGENT_RUNS } from '../initialImState';
import { revokePreviews } from '../messageWindows';
import { createDifferenceRecovery } from '../recovery/recoverDifference';
import { restoreOutbox } from '../recovery/restoreOutbox';
import type { ImBootstrap } from '../wire/accountSync';
import { forgetGroupCommands } from './groupCommandEntries';
import {
  forgetInstallationRecovery,
  isRecoveringInstallation,
  recoverRevokedInstallation,
} from './installationRecovery';
import { cancelPins, cancelReactions } from './reconcilers';

export function lifecycleActions(set: SetIm, get: GetIm): ImLifecycleActions {
  let starting: AbortController | null = null;
  const difference = createDifferenceRecovery(set, get);

  function stopBackgroundWork(reason: string): void {
    agentPeer().stopRuns();
    cancelPins();
    difference.dropPendingPage();
    starting?.abort(new DOMException(reason, 'AbortError'));
  }

  return {
    recoverDifference: difference.recover,

    async hydrate(ownerId, force = false) {
      const isSameOwner = get().ownerId === ownerId;
      if (!force && isSameOwner && (get().status === 'loading' || get().status === 'ready')) return;
      stopBackgroundWork('Messages hydration was superseded.');
      if (force || !isSameOwner) clearImInstallationSession();

      const controller = new AbortController();
      starting = controller;
      const epoch = beginImEpoch();
      const isWanted = () => !controller.signal.aborted && imStoreEpoch() === epoch && get().ownerId === ownerId;
      if (!isSameOwner) removedConversationSet.clear();
      set({
        ...(isSameOwner ? NO_AGENT_RUNS : INITIAL_IM_STATE),
        ownerId,
        status: 'loading',
        failure: null,
        syncStatus: isOnline() ? 'idle' : 'offline',
        syncFailure: null,
      });

      try {
        const session = await ensureImInstallation(ownerId, undefined, { signal: controller.signal });
        const reply = await imApi.bootstrap(session, controller.signal);
        if (!isWanted()) return;
        if (reply.success) {
          forgetInstallationRecovery(ownerId);
          removedConversationSet.clear();
          set((state) => openState(state, session, reply.data));
          await restoreOutbox(set, get, isWanted);
          if (isWanted() && messagesFeatures().groupsEnabled && isOnline()) void get().recoverGroupCommands();
          return;
        }
        const canRecover = reply.error.code === 'IM_INSTALLATION_REVOKED' && !isRecoveringInstallation(ownerId);
        if (canRecover && (await recoverRevokedInstallation(get, set, session))) return;
        if (isWanted()) set({ status: 'error', failure: failureOf(reply), session });
      } catch (error) {
        if (!isWanted()) return;
        const { code = 'INSTALLATION_FAILED', httpStatus } = error as { code?: unknown; httpStatus?: number };
        set({ status: 'error', failure: { code: String(code), httpStatus } });
      } finally {
        if (starting === controller) starting = null;
      }
    },

    clear() {
      const { messageWindows, ownerId } = get();
      beginImEpoch();
      stopBackgroundWork('Messages account was cleared.');
      removedConversationSet.clear();
      cancelReactions();
      clearImMediaAccessCache();
      forgetGroupCommands();
      for (const { items } of Object.values(messageWindows)) revokePreviews(items);
      if (ownerId) forgetInstallationRecovery(ownerId);
      clearImInstallationSession();
      set(INITIAL_IM_STATE);
    },

    setOffline: (isOffline) => set({ syncStatus: isOffline ? 'offline' : 'idle' }),
  };
}

/** Keeps the loaded messages, but each window must load its newest page before it counts as complete again. */
function openState(state: ImState, session: ImSession, bootstrap: ImBootstrap): Partial<ImState> {
  const { items, next_cursor, has_more } = bootstrap.conversations;
  const windows = Object.entries(state.messageWindows).map(([id, window]) => [
    id,
    { ...window, status: window.status === 'loading' ? 'idle' : window.status, completeThrough: null },
  ]);
  return {
    session,
    viewer: bootstrap.viewer,
    handle: bootstrap.handle ?? null,
    status: 'ready',
    failure: null,
    accountCursor: bootstrap.account_cursor,
    ...withConversations({ conversations: {}, conversationOrder: [] }, items),
    nextConversationCursor: next_cursor || null,
    hasMoreConversations: has_more,
    messageWindows: Object.fromEntries(windows),
    groupMemberWindows: {},
    groupMessagePinWindows: {},
    groupTimelineWindows: {},
    syncStatus: isOnline() ? 'idle' : 'offline',
    syncFailure: null,
    handleStatus: 'ready',
    handleFailure: null,
  };
}
