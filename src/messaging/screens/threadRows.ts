import type { ImWindowItem } from '../imState';
import { compareImSequences } from '../wire/imSequences';
import type { ImGroupService, ImTimelineEvent } from '../wire/timeline';

/** One sender's messages within this time share name and picture. */
const GROUP_MS = 5 * 60_000;

export type ThreadRow =
  | { kind: 'day'; key: string; time: string }
  | { kind: 'service'; key: string; service: ImGroupService }
  | {
      kind: 'message';
      key: string;
      item: ImWindowItem;
      isOwn: boolean;
      isFirst: boolean;
      isLast: boolean;
    };

type Entry = { time: string; sequence: string | null } & (
  | { item: ImWindowItem }
  | { key: string; service: ImGroupService }
);

/** What stands in a thread, from top to bottom: messages, days, and what was done to a Group. */
export function threadRows(items: readonly ImWindowItem[], events: readonly ImTimelineEvent[]): ThreadRow[] {
  const entries = mergeEntries(items.map(entryOf), serviceEntries(events, items));
  const rows: ThreadRow[] = [];
  entries.forEach((entry, index) => {
    const before = entries[index - 1];
    if (before && dayOf(before.time) !== dayOf(entry.time)) {
      rows.push({ kind: 'day', key: `day-${dayOf(entry.time)}`, time: entry.time });
    }
    if ('service' in entry) {
      rows.push({ kind: 'service', key: entry.key, service: entry.service });
      return;
    }
    const { item } = entry;
    const isFirst = !isSameTurn(before, entry);
    const isLast = !isSameTurn(entry, entries[index + 1]);
    rows.push({ kind: 'message', key: keyOf(item), item, isOwn: isOwn(item), isFirst, isLast });
  });
  return rows;
}

const entryOf = (item: ImWindowItem): Entry =>
  item.kind === 'server'
    ? { item, time: item.message.created_at, sequence: item.message.timeline_seq }
    : { item, time: item.createdAt, sequence: null };

/** Pins are spoken of where they happened; older than the oldest message nothing is shown yet. */
function serviceEntries(events: readonly ImTimelineEvent[], items: readonly ImWindowItem[]): Entry[] {
  const oldest = items[0]?.kind === 'server' ? items[0].message.timeline_seq : null;
  return events.flatMap((event) => {
    const { service } = event.payload;
    const isShown = oldest === null || compareImSequences(event.timeline_seq, oldest) >= 0;
    if (!service || !isShown) return [];
    return { key: event.event_id, service, time: event.occurred_at, sequence: event.timeline_seq };
  });
}

/** Both are in order already. What is on its way has no number yet and stays last. */
function mergeEntries(messages: readonly Entry[], services: readonly Entry[]): Entry[] {
  const merged: Entry[] = [];
  let next = 0;
  for (const message of messages) {
    for (; next < services.length; next += 1) {
      const service = services[next] as Entry;
      if (message.sequence !== null && compareImSequences(service.sequence ?? '', message.sequence) > 0) break;
      merged.push(service);
    }
    merged.push(message);
  }
  return [...merged, ...services.slice(next)];
}

/** The same element while the message goes from waiting to sent. */
const keyOf = (item: ImWindowItem) =>
  item.kind === 'server' ? item.message.client_message_id || item.message.id : item.clientMessageId;

const senderOf = (item: ImWindowItem) => (item.kind === 'server' ? item.message.sender : item.sender);

export const isOwn = (item: ImWindowItem) => item.kind === 'outgoing' || item.message.sender.is_you;

function isSameTurn(a: Entry | undefined, b: Entry | undefined): boolean {
  if (!a || !b || 'service' in a || 'service' in b) return false;
  const isClose = Date.parse(b.time) - Date.parse(a.time) < GROUP_MS;
  return isClose && dayOf(a.time) === dayOf(b.time) && senderOf(a.item).id === senderOf(b.item).id;
}

const dayOf = (time: string) => new Date(time).toDateString();
