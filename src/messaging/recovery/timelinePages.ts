import { compareImSequences } from '../wire/imSequences';
import type { ImMessage } from '../wire/messages';
import type { ImTimelineEvent, ImTimelineHistoryPage, ImTimelinePage } from '../wire/timeline';

const isAbove = (a: string, b: string) => compareImSequences(a, b) > 0;

/** Returns what is wrong with a page of events after `after`, or null. */
export function validateTimelinePage(conversationId: string, after: string, page: ImTimelinePage): string | null {
  const { events, next_after_timeline_seq: next, head_timeline_seq: head } = page;
  if (isAbove(next, head)) return 'Timeline cursor passed its head.';
  let previous = after;
  for (const { conversation_id, timeline_seq } of events) {
    if (conversation_id !== conversationId) return 'Timeline page crossed conversations.';
    if (!isAbove(timeline_seq, previous)) {
      return 'Timeline events were not strictly ordered after the request cursor.';
    }
    if (isAbove(timeline_seq, next) || isAbove(timeline_seq, head)) {
      return 'Timeline event passed the page cursor or head.';
    }
    previous = timeline_seq;
  }
  return null;
}

/** Returns what is wrong with a page of events before `before`, or null. */
export function validateHistoryPage(
  conversationId: string,
  before: string | null,
  page: ImTimelineHistoryPage,
): string | null {
  const { events, next_before_timeline_seq: next, head_timeline_seq: head } = page;
  let previous: string | null = null;
  for (const { conversation_id, timeline_seq } of events) {
    if (conversation_id !== conversationId) return 'History page crossed conversations.';
    if (previous !== null && !isAbove(timeline_seq, previous)) return 'History events were not strictly ascending.';
    if (before !== null && !isAbove(before, timeline_seq)) return 'History event did not precede the request cursor.';
    if (isAbove(timeline_seq, head)) return 'History event passed its head.';
    previous = timeline_seq;
  }
  if (before !== null && next !== null && !isAbove(before, next)) return 'History cursor did not move backward.';
  if (events[0] && next !== null && isAbove(next, events[0].timeline_seq)) {
    return 'History cursor skipped returned events.';
  }
  return null;
}

/** Merges events and sorts them by their position in the timeline. If an id occurs twice, `incoming` wins. */
export function mergeTimelineEvents(
  existing: readonly ImTimelineEvent[],
  incoming: readonly ImTimelineEvent[],
): ImTimelineEvent[] {
  const byId = new Map([...existing, ...incoming].map((event) => [event.event_id, event]));
  return [...byId.values()].sort(
    (a, b) => compareImSequences(a.timeline_seq, b.timeline_seq) || (a.event_id < b.event_id ? -1 : 1),
  );
}

const MESSAGE_EVENTS = [
  'im.message.created',
  'im.message.reactions_changed',
  'im.group.message_pinned',
  'im.group.message_unpinned',
];

export function messagesFromTimelineEvents(events: readonly ImTimelineEvent[]): ImMessage[] {
  return events
    .filter(({ type }) => MESSAGE_EVENTS.includes(type))
    .map(({ payload }) => payload.message)
    .filter((message) => message !== undefined);
}
