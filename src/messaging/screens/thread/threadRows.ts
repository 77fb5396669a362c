import type { ImWindowItem } from '../../imState';
import { compareImSequences } from '../../wire/imSequences';
import type { ImGroupService, ImTimelineEvent } from '../../wire/timeline';

/** Messages of one sender within this time share a name and an avatar. */
const GROUP_MS = 5 * 60_000;

export interface MessageRow {
  kind: 'message';
  key: string;
  item: ImWindowItem;
  isOwn: boolean;
  isFirst: boolean;
  isLast: boolean;
}

export type ThreadRow =
  { kind: 'day'; key: string; time: Date } | { kind: 'service'; key: string; service: ImGroupService } | MessageRow;

type Entry = { time: Date; sequence: string | null; day: string } & (
  | { item: ImWindowItem }
  | { key: string; service: ImGroupService }
);

/** Returns the rows of a thread from top to bottom: messages, days and Group events. */
export function threadRows(
  items: readonly ImWindowItem[],
  events: readonly ImTimelineEvent[],
  hasOlderMessages = false,
): ThreadRow[] {
  const shownEvents = hasOlderMessages ? withoutOlderEvents(events, items) : events;
  const entries = mergeEntries(items.map(entryOf), shownEvents.flatMap(serviceEntry));
  const rows: ThreadRow[] = [];
  entries.forEach((entry, index) => {
    const before = entries[index - 1];
    if (before && before.day !== entry.day) {
      rows.push({ kind: 'day', key: `day-${entry.day}`, time: entry.time });
    }
    if ('service' in entry) {
      rows.push({ kind: 'service', key: entry.key, service: entry.service });
      return;
    }
    const { item } = entry;
    const isFirst = !isSameTurn(before, entry);
    const isLast = !isSameTurn(entry, entries[index + 1]);
    rows.push(messageRow(item, isFirst, isLast));
  });
  return rows;
}

/** Memoized by message: unchanged rows stay the same objects, so that they aren't rendered again. */
const messageRows = new WeakMap<ImWindowItem, MessageRow>();

function messageRow(item: ImWindowItem, isFirst: boolean, isLast: boolean): MessageRow {
  const known = messageRows.get(item);
  if (known?.isFirst === isFirst && known.isLast === isLast) return known;
  const row = { kind: 'message', key: keyOf(item), item, isOwn: isOwn(item), isFirst, isLast } as const;
  messageRows.set(item, row);
  return row;
}

/**
 * Returns how many messages from others follow the row with this key. Older ones that are loaded above it don't count.
 */
export function countMessagesAfter(rows: readonly ThreadRow[], key: string | undefined): number {
  const seen = rows.findIndex((row) => row.key === key);
  return seen === -1 ? 0 : rows.slice(seen + 1).filter((row) => row.kind === 'message' && !row.isOwn).length;
}

/** Memoized: parsing thousands of timestamps again for each new message would cause a noticeable delay. */
const entries = new WeakMap<ImWindowItem, Entry>();

function entryOf(item: ImWindowItem): Entry {
  const known = entries.get(item);
  if (known) return known;
  const time = new Date(item.kind === 'server' ? item.message.created_at : item.createdAt);
  const sequence = item.kind === 'server' ? item.message.timeline_seq : null;
  const entry = { item, time, day: time.toDateString(), sequence };
  entries.set(item, entry);
  return entry;
}

/** Leaves out events from before the oldest message. They are shown once the messages around them are loaded. */
function withoutOlderEvents(events: readonly ImTimelineEvent[], items: readonly ImWindowItem[]) {
  const oldest = items[0]?.kind === 'server' ? items[0].message.timeline_seq : null;
  return events.filter((event) => oldest === null || compareImSequences(event.timeline_seq, oldest) >= 0);
}

function serviceEntry({ event_id: key, payload, occurred_at, timeline_seq: sequence }: ImTimelineEvent): Entry[] {
  const time = new Date(occurred_at);
  return payload.service ? [{ key, service: payload.service, time, day: time.toDateString(), sequence }] : [];
}

/** Merges two sorted lists. Unsent messages have no number yet and stay last. */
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

/** A message keeps its key when it has been sent, so that its element stays the same. */
const keyOf = (item: ImWindowItem) =>
  item.kind === 'server' ? item.message.client_message_id || item.message.id : item.clientMessageId;

const senderOf = (item: ImWindowItem) => (item.kind === 'server' ? item.message.sender : item.sender);

const isOwn = (item: ImWindowItem) => item.kind === 'outgoing' || item.message.sender.is_you;

function isSameTurn(a: Entry | undefined, b: Entry | undefined): boolean {
  if (!a || !b || 'service' in a || 'service' in b) return false;
  const isClose = b.time.getTime() - a.time.getTime() < GROUP_MS;
  return isClose && a.day === b.day && senderOf(a.item).id === senderOf(b.item).id;
}
