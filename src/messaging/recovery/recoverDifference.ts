import type { ApiError } from '../../foundation/api/apiClient';
import { isOnline } from '../../foundation/api/connection';
import { forgetConversations, removeStoredCommands } from '../actions/groupConversation';
import { recoverRevokedInstallation } from '../actions/installationRecovery';
import { memberLoadTokens, pinLoadTokens } from '../actions/reconcilers';
import { imApi } from '../client/imApi';
import { withConversations } from '../conversationList';
import { agentPeer } from '../imPeers';
import { captureImScope, failureOf, type ImScope, isCurrentScope, removedConversationSet } from '../imRuntime';
import type { GetIm, ImState, SetIm } from '../imState';
import type { ImSyncPage } from '../wire/accountSync';
import { catchUpConversations, type Step } from './catchUpConversations';
import { type DifferencePage, planDifferencePage } from './differencePage';
import { ImRecoveryBudget } from './recoveryBudget';
import { ImRecoveryProtocolError } from './recoveryProtocolError';
import { type FlightResult, SingleFlightRunner } from './singleFlightRunner';

const DIFFERENCE_PAGE_BUDGET = 20;
const TIMELINE_REQUEST_BUDGET = 20;
const RECOVERY_TIME_BUDGET_MS = 4_000;

/** Loads everything that has changed since the last run. Never rejects. */
export function createDifferenceRecovery(set: SetIm, get: GetIm) {
  const differenceRecoveryRunner = new SingleFlightRunner();
  /** A page whose conversations aren't all caught up yet. The next run continues with it. */
  let pendingDifferencePage: { scope: ImScope; pageCursor: string; page: DifferencePage } | null = null;

  return {
    recover: () => differenceRecoveryRunner.request(run),
    dropPendingPage() {
      pendingDifferencePage = null;
    },
  };

  async function run(): Promise<FlightResult> {
    const scope = captureImScope(get());
    if (!scope || !get().accountCursor) return 'complete';
    if (!isOnline()) {
      set({ syncStatus: 'offline' });
      return 'complete';
    }
    set({ syncStatus: 'syncing', syncFailure: null });
    try {
      const result = await catchUp(scope);
      if (result === 'next' && isCurrent(scope)) set({ syncStatus: 'idle', syncFailure: null });
      return result === 'next' ? 'complete' : result;
    } catch (error) {
      const isContradiction = error instanceof ImRecoveryProtocolError;
      if (isContradiction) pendingDifferencePage = null;
      else console.warn('[im] Messages could not be brought up to date:', error);
      const code = isContradiction ? error.code : 'SYNC_FAILED';
      if (isCurrent(scope)) set({ syncStatus: isOnline() ? 'error' : 'offline', syncFailure: { code } });
      return 'complete';
    }
  }

  async function catchUp(scope: ImScope): Promise<Step> {
    const pages = budget(DIFFERENCE_PAGE_BUDGET);
    const requests = budget(TIMELINE_REQUEST_BUDGET);
    for (;;) {
      const cursor = get().accountCursor ?? '';
      if (pendingDifferencePage?.pageCursor !== cursor || !isCurrentScope(pendingDifferencePage.scope, get())) {
        pendingDifferencePage = null;
      }
      if (!pendingDifferencePage) {
        const reply = await imApi.sync(scope.session, cursor);
        if (!isCurrent(scope)) return 'complete';
        if (!reply.success) return answerFailure(scope, reply.error);
        pages.consume();
        assertCursorMoved(cursor, reply.data);
        pendingDifferencePage = { scope, pageCursor: cursor, page: planDifferencePage(reply.data) };
        markPinsStale(pendingDifferencePage.page);
      }
      const { page } = pendingDifferencePage;
      const worked = await catchUpConversations(set, get, { scope, page, requests });
      if (typeof worked === 'object') return answerFailure(scope, worked.failure);
      if (worked !== 'next') return worked;
      const applied = await applyPage(scope, page);
      if (applied !== 'next') return applied;
      if (!page.hasMore) return 'next';
      if (!pages.canContinue()) return 'continue';
    }
  }

  async function answerFailure(scope: ImScope, error: ApiError): Promise<FlightResult> {
    if (error.code === 'IM_INSTALLATION_REVOKED' && (await recoverRevokedInstallation(get, set, scope.session))) {
      return 'complete';
    }
    if (error.code === 'IM_CURSOR_EXPIRED') {
      pendingDifferencePage = null;
      if (isCurrent(scope)) await get().hydrate(scope.ownerId, true);
      return 'complete';
    }
    if (isCurrent(scope)) set({ syncStatus: 'error', syncFailure: failureOf({ success: false, error }) });
    return 'complete';
  }

  async function applyPage(scope: ImScope, page: DifferencePage): Promise<Step> {
    const { removedConversationIds: removed, conversationUpdates: updates } = page;
    if (removed.length > 0 && !(await removeStoredCommands(get, set, scope, removed))) return 'complete';
    if (!isCurrent(scope)) return 'complete';
    const updatedIds = updates.map(({ id }) => id);
    removedConversationSet.apply(updatedIds, removed);
    if (removed.length > 0) agentPeer().stopRuns(removed);
    agentPeer().publishOwnerEvents({
      accountId: scope.ownerId,
      events: page.agentOwnerEvents,
      removedConversationIds: removed,
    });

    const reloadedPins = page.groupPinInvalidations.filter((id) => get().groupMessagePinWindows[id]);
    forgetConversations(get, set, removed);
    memberLoadTokens.invalidate(page.groupRosterInvalidations);
    set((state) => withPage(state, page));
    await Promise.all(reloadedPins.map((id) => get().loadGroupMessagePins(id, true)));
    if (!isCurrent(scope)) return 'complete';
    agentPeer().reconcileWakes();
    pendingDifferencePage = null;
    if (!page.requiresBootstrap) return 'next';
    await get().hydrate(scope.ownerId, true);
    return 'complete';
  }

  /** The pins may be outdated. They stay visible until they have been reloaded. */
  function markPinsStale({ groupPinInvalidations: ids }: DifferencePage): void {
    pinLoadTokens.invalidate(ids);
    set(({ groupMessagePinWindows: windows }) => {
      const stale = ids.flatMap((id) =>
        windows[id] ? [[id, { ...windows[id], status: 'loading', failure: null }]] : [],
      );
      return stale.length > 0 ? { groupMessagePinWindows: { ...windows, ...Object.fromEntries(stale) } } : {};
    });
  }

  function isCurrent(scope: ImScope): boolean {
    return isCurrentScope(scope, get());
  }
}

const budget = (maxPages: number) => new ImRecoveryBudget({ maxPages, maxDurationMs: RECOVERY_TIME_BUDGET_MS });

function assertCursorMoved(cursor: string, page: ImSyncPage): void {
  const carries = page.events.length + page.conversation_updates.length + page.removed_conversation_ids.length > 0;
  const mustMove = page.has_more || carries;
  if (!page.next_cursor || (mustMove && page.next_cursor === cursor)) {
    throw new ImRecoveryProtocolError('Messages difference cursor did not advance.');
  }
}

function withPage(state: ImState, page: DifferencePage): Partial<ImState> {
  const updated = { ...state, ...withConversations(state, page.conversationUpdates) };
  const withoutRuns = { ...updated, ...agentPeer().dropRunsOf(updated, page.removedConversationIds) };
  return {
    ...withoutRuns,
    ...agentPeer().applyRunEvents(withoutRuns, page.agentRunEvents),
    groupMemberWindows: withStaleMembers(state, page.groupRosterInvalidations),
    accountCursor: page.nextCursor,
  };
}

/** The old members stay visible until the component that shows them has reloaded them. */
function withStaleMembers({ groupMemberWindows: windows }: ImState, ids: readonly string[]) {
  const stale = ids.flatMap((id) => (windows[id] ? [[id, { ...windows[id], status: 'idle' as const }]] : []));
  return { ...windows, ...Object.fromEntries(stale) };
}
