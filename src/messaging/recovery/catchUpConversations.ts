import type { ApiError } from '../../foundation/api/apiClient';
import { withHistoryPage, withTimelineWindow } from '../actions/groupTimelineActions';
import { imApi } from '../client/imApi';
import { isGroup, messagesFeatures } from '../conversationList';
import { classifyImFailure } from '../durable/classifyImFailure';
import { type ImScope, isCurrentScope } from '../imRuntime';
import type { GetIm, ImState, SetIm } from '../imState';
import { laterOf, mergeKnownMessages, mergeMessageWindow, newestSeqOf, withMessageWindow } from '../messageWindows';
import { compareImSequences } from '../wire/imSequences';
import type { ImTimelinePage } from '../wire/timeline';
import type { DifferencePage } from './differencePage';
import type { ImRecoveryBudget } from './recoveryBudget';
import { ImRecoveryProtocolError } from './recoveryProtocolError';
import type { FlightResult } from './singleFlightRunner';
import { mergeTimelineEvents, messagesFromTimelineEvents, validateTimelinePage } from './timelinePages';

const PAGE_LIMIT = 40;

/** Whether the recovery continues with the next step, or how it ends. */
export type Step = 'next' | FlightResult;

interface CatchUp {
  scope: ImScope;
  page: DifferencePage;
  requests: ImRecoveryBudget;
}

/**
 * Loads what is missing in each conversation that the user has opened. Resolves to a failure only if that affects all
 * of them.
 */
export async function catchUpConversations(
  set: SetIm,
  get: GetIm,
  { scope, page, requests }: CatchUp,
): Promise<Step | { failure: ApiError }> {
  const { work } = page;
  const isCurrent = () => isCurrentScope(scope, get());
  let isFirst = true;
  while (!work.done) {
    if (!isCurrent()) return 'complete';
    const id = work.currentId as string;
    if (!isOpened(get(), id)) {
      work.completeCurrent();
      continue;
    }
    if (!isFirst && !requests.canContinue()) return 'continue';
    isFirst = false;
    requests.consume();

    const failure = await loadNextPage(id);
    if (!isCurrent()) return 'complete';
    if (failure && !canGoOnAfter(id, failure)) return { failure };
  }
  return 'next';

  /** Loads the events since the last known one, or the newest page if those aren't available. */
  async function loadNextPage(id: string): Promise<ApiError | null> {
    const known = knownUntil(get(), id);
    if (known !== null) work.begin(known);
    if (isGoingForward()) return loadEvents(id);
    return isGroup(get().conversations[id]) ? loadNewestHistory(id) : loadNewestMessages(id);
  }

  function isGoingForward(): boolean {
    return work.active !== null && !work.active.needsHistory;
  }

  async function loadEvents(id: string): Promise<ApiError | null> {
    const after = work.active?.after ?? '0';
    const reply = await imApi.timelineEvents(scope.session, id, after);
    if (!reply.success) return reply.error;
    assertGoesOn(id, after, reply.data);
    set((state) => (isCurrent() ? withEventsPage(state, id, reply.data) : {}));
    const hasPins = reply.data.events.some(
      ({ type }) => type === 'im.group.message_pinned' || type === 'im.group.message_unpinned',
    );
    if (hasPins && !page.groupPinInvalidations.includes(id)) void get().loadGroupMessagePins(id, true);
    if (reply.data.has_more) work.advance(reply.data.next_after_timeline_seq);
    else work.completeCurrent();
    return null;
  }

  async function loadNewestHistory(id: string): Promise<ApiError | null> {
    const reply = await imApi.timelineHistory(scope.session, id, { limit: PAGE_LIMIT });
    if (!reply.success) return reply.error;
    const isWanted = (state: ImState) =>
      isCurrent() && isGroup(state.conversations[id]) && messagesFeatures().groupsEnabled;
    set((state) => (isWanted(state) ? withHistoryPage(state, id, null, reply.data) : {}));
    work.completeCurrent();
    return null;
  }

  async function loadNewestMessages(id: string): Promise<ApiError | null> {
    const reply = await imApi.messages(scope.session, id, { limit: PAGE_LIMIT });
    if (!reply.success) return reply.error;
    const { items, next_before_timeline_seq, has_more } = reply.data;
    const loaded = { nextCursor: next_before_timeline_seq, hasMore: has_more, completeThrough: newestSeqOf(items) };
    set((state) => {
      if (!isCurrent()) return {};
      return withMessageWindow(state, id, (window) => ({
        ...loaded,
        items: mergeMessageWindow(window.items, items, true),
        status: 'ready',
        failure: null,
      }));
    });
    work.completeCurrent();
    return null;
  }

  /** Whether the other conversations can still be loaded after this failure. */
  function canGoOnAfter(id: string, failure: ApiError): boolean {
    if (failure.code === 'IM_TIMELINE_RESYNC_REQUIRED' && isGoingForward()) {
      work.requireHistory();
      return true;
    }
    if (failure.code === 'NOT_FOUND') {
      work.completeCurrent(); // The feed reports it if the conversation was deleted.
      return true;
    }
    if (failure.code === 'IM_INSTALLATION_REVOKED' || classifyImFailure(failure) === 'retryable') return false;
    set((state) => withMessageWindow(state, id, () => ({ status: 'error', failure: { code: failure.code } })));
    work.completeCurrent();
    return true;
  }
}

function isOpened({ conversations, messageWindows }: ImState, id: string): boolean {
  return Boolean(messageWindows[id] && conversations[id]);
}

/** The position in the timeline up to which nothing is missing, or null. */
function knownUntil({ conversations, messageWindows, groupTimelineWindows }: ImState, id: string): string | null {
  const timeline = groupTimelineWindows[id];
  if (isGroup(conversations[id]) && timeline?.historyLoaded) return timeline.forwardCursor;
  return messageWindows[id]?.completeThrough ?? null;
}

function assertGoesOn(id: string, after: string, page: ImTimelinePage): void {
  const fault = validateTimelinePage(id, after, page);
  if (fault) throw new ImRecoveryProtocolError(fault);
  const progress = compareImSequences(page.next_after_timeline_seq, after);
  if (progress < 0 || (progress === 0 && (page.has_more || page.events.length > 0))) {
    throw new ImRecoveryProtocolError('Messages timeline cursor did not advance.');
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
