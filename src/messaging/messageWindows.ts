import type { ImMessageWindow, ImOutgoingItem, ImServerItem, ImState, ImWindowItem } from './imState';
import { EMPTY_MESSAGE_WINDOW } from './initialImState';
import { compareImSequences } from './wire/imSequences';
import type { ImMessage, ImReaction } from './wire/messages';

/**
 * Merges messages from the cloud into a window. If the window has a newer version, that stays. Unsent messages that the
 * cloud now has are replaced by its copy. `replace` drops the server messages that aren't in `incoming`.
 */
export function mergeMessageWindow(
  items: readonly ImWindowItem[],
  incoming: readonly ImMessage[],
  replace = false,
): ImWindowItem[] {
  const held = new Map(items.filter(isServerItem).map((item) => [item.message.id, item]));
  const merged = replace ? new Map<string, ImServerItem>() : new Map(held);
  for (const message of incoming) {
    const known = merged.get(message.id) ?? held.get(message.id);
    const next = known ? mergeServerMessage(known.message, message) : message;
    merged.set(message.id, known && next === known.message ? known : { kind: 'server', message: next });
  }
  const server = [...merged.values()].sort((a, b) =>
    compareImSequences(a.message.timeline_seq, b.message.timeline_seq),
  );
  const outgoing = items.filter(isOutgoingItem);
  const waiting = dropAcknowledgedOutgoing(outgoing, server);
  revokePreviews(outgoing.filter((item) => !waiting.includes(item)));
  return [...server, ...waiting];
}

/**
 * Last write wins, separately for the text and the reactions. If both have the same version, `incoming` wins. An
 * unchanged message stays the same object, so that it isn't rendered again.
 */
export function mergeServerMessage(current: ImMessage, incoming: ImMessage): ImMessage {
  const revision = compareImSequences(incoming.revision, current.revision);
  const version = compareImSequences(incoming.reactions.version, current.reactions.version);
  if (revision === 0 && version === 0 && isSameList(current.reactions.items, incoming.reactions.items)) return current;
  const body = revision >= 0 ? incoming : current;
  const { reactions } = version >= 0 ? incoming : current;
  return body.reactions === reactions ? body : { ...body, reactions };
}

function isSameList(a: readonly ImReaction[], b: readonly ImReaction[]): boolean {
  return (
    a.length === b.length &&
    a.every(({ emoji, count, chosen }, index) => {
      const other = b[index];
      return emoji === other?.emoji && count === other.count && chosen === other.chosen;
    })
  );
}

export function dropAcknowledgedOutgoing(outgoing: readonly ImOutgoingItem[], server: readonly ImServerItem[]) {
  const stored = new Set(server.map(({ message }) => message.client_message_id));
  return outgoing.filter((item) => !stored.has(item.clientMessageId));
}

export function hasServerEcho(items: readonly ImWindowItem[], clientMessageId: string): boolean {
  return items.some((item) => item.kind === 'server' && item.message.client_message_id === clientMessageId);
}

export const isServerItem = (item: ImWindowItem): item is ImServerItem => item.kind === 'server';
export const isOutgoingItem = (item: ImWindowItem): item is ImOutgoingItem => item.kind === 'outgoing';

export function findServerMessage(window: ImMessageWindow | undefined, messageId: string): ImMessage | undefined {
  return window?.items.filter(isServerItem).find(({ message }) => message.id === messageId)?.message;
}

export function findOutgoing(window: ImMessageWindow | undefined, localId: string): ImOutgoingItem | undefined {
  return window?.items.filter(isOutgoingItem).find((item) => item.localId === localId);
}

/** Frees the preview images, which the browser would otherwise keep in memory. */
export function revokePreviews(items: readonly ImWindowItem[]): void {
  for (const { previewUrl } of items.filter(isOutgoingItem).flatMap((item) => item.localMedia)) {
    if (previewUrl.startsWith('blob:')) URL.revokeObjectURL(previewUrl);
  }
}

/** Returns the windows with one of them changed, or created if it doesn't exist yet. */
export function withMessageWindow(
  { messageWindows }: Pick<ImState, 'messageWindows'>,
  id: string,
  change: (window: ImMessageWindow) => Partial<ImMessageWindow>,
): Pick<ImState, 'messageWindows'> {
  const window = messageWindows[id] ?? EMPTY_MESSAGE_WINDOW;
  return { messageWindows: { ...messageWindows, [id]: { ...window, ...change(window) } } };
}

/**
 * Merges single messages, or those from events. Ignores any before the oldest loaded one, because the messages in
 * between would be missing.
 */
export function mergeKnownMessages(
  window: Pick<ImMessageWindow, 'items' | 'hasMore'>,
  incoming: readonly ImMessage[],
): ImWindowItem[] {
  const server = window.items.filter(isServerItem);
  const oldest = server[0]?.message.timeline_seq;
  const known = new Set(server.map(({ message }) => message.id));
  const wanted = incoming.filter(
    ({ id, timeline_seq }) =>
      known.has(id) || !oldest || !window.hasMore || compareImSequences(timeline_seq, oldest) > 0,
  );
  return mergeMessageWindow(window.items, wanted);
}

export function newestSeqOf(messages: readonly ImMessage[]): string {
  return messages.reduce((newest, { timeline_seq }) => laterOf(newest, timeline_seq), '0');
}

export function laterOf(a: string, b: string): string {
  return compareImSequences(a, b) >= 0 ? a : b;
}
