import type { ApiError } from '../../foundation/apiClient';
import { isOnline } from '../../foundation/connection';
import { forgetConversations } from '../actions/groupConversation';
import { withHistoryPage, withTimelineWindow } from '../actions/groupTimelineActions';
import { recoverRevokedInstallation } from '../actions/installationRecovery';
import { pinLoadTokens } from '../actions/reconcilers';
import { imApi } from '../client/imApi';
import { isGroup, messagesFeatures, withConversations } from '../conversationList';
import { classifyImFailure } from '../durable/classifyImFailure';
import { imGroupCommandStore } from '../durable/imGroupCommandStore';
import { imOutboxStore } from '../durable/imOutboxStore';
import { agentPeer } from '../imPeers';
import { captureImScope, failureOf, type ImScope, isCurrentScope, removedConversationSet } from '../imRuntime';
import type { GetIm, ImState, SetIm } from '../imState';
import { EMPTY_PIN_WINDOW } from '../initialImState';
import { laterOf, mergeKnownMessages, mergeMessageWindow, newestSeqOf, withMessageWindow } from '../messageWindows';
import type { ImSyncPage } from '../wire/accountSync';
import { compareImSequences } from '../wire/imSequences';
import type { ImTimelinePage } from '../wire/timeline';
import { type DifferencePage, planDifferencePage } from './differencePage';
import { ImRecoveryBudget } from './recoveryBudget';
import { ImRecoveryProtocolError } from './recoveryProtocolError';
import { type FlightResult, SingleFlightRunner } from './singleFlightRunner';
import { mergeTimelineEvents, messagesFromTimelineEvents, validateTimelinePage } from './timelinePages';

const PAGE_LIMIT = 40;
const DIFFERENCE_PAGE_BUDGET = 20;
const TIMELINE_REQUEST_BUDGET = 20;
const RECOVERY_TIME_BUDGET_MS = 4_000;

/** How a step of the recovery went on: with the next one, or not at all. */
type Step = 'next' | FlightResult;

/** Brings the store up to date with what happened while nobody listened. It never throws. */
export function createDifferenceRecovery(set: SetIm, get: GetIm) {
  const runner = new SingleFlightRunner();
  /** A page whose conversations are not all caught up yet: the next run goes on with it. */
  let pending: { scope: ImScope; pageCursor: string; page: DifferencePage } | null = null;

  return {
    recover: () => runner.request(run),
    dropPendingPage() {
      pending = null;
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
      if (isContradiction) pending = null;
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
      if (pending?.pageCursor !== cursor || !isCurrentScope(pending.scope, get())) pending = null;
      if (!pending) {
        const reply = await imApi.sync(scope.session, cursor);
        if (!isCurrent(scope)) return 'complete';
        if (!reply.success) return answerFailure(scope, reply.error);
        pages.consume();
        assertCursorMoved(cursor, reply.data);
        pending = { scope, pageCursor: cursor, page: planDifferencePage(reply.data) };
        markPinsStale(pending.page);
      }
      const { page } = pending;
      const worked = await catchUpConversations(scope, page, requests);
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
      pending = null;
      if (isCurrent(scope)) await get().hydrate(scope.ownerId, true);
      return 'complete';
    }
    if (isCurrent(scope)) set({ syncStatus: 'error', syncFailure: failureOf({ success: false, error }) });
    return 'complete';
  }

  /** Each conversation that the user has opened, up to its end. */
  async function catchUpConversations(scope: ImScope, page: DifferencePage, requests: ImRecoveryBudget): Promise<Step> {
    const { work } = page;
    let isFirst = true;
    while (!work.done) {
      if (!isCurrent(scope)) return 'complete';
      const id = work.currentId as string;
      const state = get();
      const window = state.messageWindows[id];
      if (!window || !state.conversations[id]) {
        work.completeCurrent();
        continue;
      }
      if (!isFirst && !requests.canContinue()) return 'continue';
      isFirst = false;
      requests.consume();

      const timeline = state.groupTimelineWindows[id];
      const known =
        isGroup(state.conversations[id]) && timeline?.historyLoaded ? timeline.forwardCursor : window.completeThrough;
      if (known !== null) work.begin(known);
      const isForward = work.active !== null && !work.active.needsHistory;
      const failure = isForward ? await loadEvents(scope, id, page) : await loadNewestPage(scope, id, page);
      if (!isCurrent(scope)) return 'complete';
      if (!failure) continue;

      if (failure.code === 'IM_TIMELINE_RESYNC_REQUIRED' && isForward) {
        work.requireHistory();
      } else if (failure.code === 'NOT_FOUND') {
        work.completeCurrent(); // The feed says when it has gone for good.
      } else if (failure.code === 'IM_INSTALLATION_REVOKED' || classifyImFailure(failure) === 'retryable') {
        return answerFailure(scope, failure);
      } else {
        // One conversation that can't be read keeps no other from its news.
        set((current) => withMessageWindow(current, id, () => ({ status: 'error', failure: { code: failure.code } })));
        work.completeCurrent();
      }
    }
    return 'next';
  }

  async function loadNewestPage(scope: ImScope, id: string, { work }: DifferencePage): Promise<ApiError | null> {
    if (isGroup(get().conversations[id])) {
      const reply = await imApi.timelineHistory(scope.session, id, { limit: PAGE_LIMIT });
      if (!reply.success) return reply.error;
      const isWanted = (state: ImState) =>
        isCurrent(scope) && isGroup(state.conversations[id]) && messagesFeatures().groupsEnabled;
      set((state) => (isWanted(state) ? withHistoryPage(state, id, null, reply.data) : {}));
    } else {
      const reply = await imApi.messages(scope.session, id, { limit: PAGE_LIMIT });
      if (!reply.success) return reply.error;
      const { items, next_before_timeline_seq, has_more } = reply.data;
      const page = { nextCursor: next_before_timeline_seq, hasMore: has_more, completeThrough: newestSeqOf(items) };
      set((state) => {
        if (!isCurrent(scope)) return {};
        return withMessageWindow(state, id, (window) => ({
          ...page,
          items: mergeMessageWindow(window.items, items, true),
          status: 'ready',
          failure: null,
        }));
      });
    }
    work.completeCurrent();
    return null;
  }

  async function loadEvents(scope: ImScope, id: string, page: DifferencePage): Promise<ApiError | null> {
    const { work } = page;
    const after = work.active?.after ?? '0';
    const reply = await imApi.timelineEvents(scope.session, id, after);
    if (!reply.success) return reply.error;
    const { events, next_after_timeline_seq: next, has_more } = reply.data;
    const fault = validateTimelinePage(id, after, reply.data);
    if (fault) throw new ImRecoveryProtocolError(fault);
    const progress = compareImSequences(next, after);
    if (progress < 0 || (progress === 0 && (has_more || events.length > 0))) {
      throw new ImRecoveryProtocolError('Messages timeline cursor did not advance.');
    }
    set((state) => (isCurrent(scope) ? withEventsPage(state, id, reply.data) : {}));
    const hasPins = events.some(
      ({ type }) => type === 'im.group.message_pinned' || type === 'im.group.message_unpinned',
    );
    if (hasPins && !page.groupPinInvalidations.includes(id)) void get().loadGroupMessagePins(id, true);
    if (has_more) work.advance(next);
    else work.completeCurrent();
    return null;
  }

  async function applyPage(scope: ImScope, page: DifferencePage): Promise<Step> {
    const { removedConversationIds: removed, conversationUpdates: updates } = page;
    const isWanted = () => isCurrent(scope);
    if (removed.length > 0) {
      try {
        await imGroupCommandStore.removeConversations(scope.session.scope, removed, isWanted);
        await imOutboxStore.removeConversations(scope.session.scope, removed, isWanted);
      } catch {
        if (isWanted()) set({ syncStatus: 'error', syncFailure: { code: 'OUTBOX_CLEANUP_FAILED' } });
        return 'complete';
      }
    }
    if (!isWanted()) return 'complete';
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
    set((state) => {
      const updated = { ...state, ...withConversations(state, updates) };
      const withoutRuns = { ...updated, ...agentPeer().dropRunsOf(updated, removed) };
      return {
        ...withoutRuns,
        ...agentPeer().applyRunEvents(withoutRuns, page.agentRunEvents),
        groupMemberWindows: withStaleMembers(state, page.groupRosterInvalidations),
        accountCursor: page.nextCursor,
      };
    });
    await Promise.all(reloadedPins.map((id) => get().loadGroupMessagePins(id, true)));
    if (!isWanted()) return 'complete';
    agentPeer().reconcileWakes();
    pending = null;
    if (!page.requiresBootstrap) return 'next';
    await get().hydrate(scope.ownerId, true);
    return 'complete';
  }

  /** What is shown as pinned may not be any more. */
  function markPinsStale({ groupPinInvalidations: ids }: DifferencePage): void {
    pinLoadTokens.invalidate(ids);
    set(({ groupMessagePinWindows: windows }) => {
      const stale = ids.filter((id) => windows[id]).map((id) => [id, { ...EMPTY_PIN_WINDOW, status: 'loading' }]);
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

function withEventsPage(state: ImState, id: string, page: ImTimelinePage): Partial<ImState> {
  const { events, next_after_timeline_seq: next, head_timeline_seq: head } = page;
  const messages = messagesFromTimelineEvents(events);
  const group = isGroup(state.conversations[id]) && messagesFeatures().groupsEnabled;
  return {
    ...withMessageWindow(state, id, (window) => ({
      items: messages.length > 0 ? mergeKnownMessages(window, messages) : window.items,
      completeThrough: window.completeThrough === null ? null : laterOf(window.completeThrough, next),
      status: window.status === 'loading' ? 'loading' : 'ready',
      failure: null,
    })),
    ...(group &&
      withTimelineWindow(state, id, (window) => ({
        items: mergeTimelineEvents(window.items, events),
        forwardCursor: next,
        headCursor: head,
        status: window.status === 'loading' ? 'loading' : 'ready',
        failure: null,
      }))),
  };
}

/** The old members stay in sight until whoever shows them has asked again. */
function withStaleMembers({ groupMemberWindows: windows }: ImState, ids: readonly string[]) {
  const stale = ids.flatMap((id) => (windows[id] ? [[id, { ...windows[id], status: 'idle' as const }]] : []));
  return { ...windows, ...Object.fromEntries(stale) };
}
