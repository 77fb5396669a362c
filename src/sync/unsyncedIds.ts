import { useChatStore } from '../chat/chatStore';
import { isDeletedSince } from '../chat/deletions';
import { isMessagePersisted } from '../mirror/persistMessages';
import { dbService } from '../persistence/dbService';

export type UnsyncedIds = Pick<ReadonlySet<string>, 'has'>;

/** When the cloud accepted each row that this page has sent. */
const sentTimes = new Map<string, number>();

/** Call this before removing the rows from the queue. */
export function noteSentRows(ids: readonly string[]): void {
  for (const id of ids) sentTimes.set(id, performance.now());
}

/**
 * Returns the rows with a change that the cloud hadn't confirmed when a request was sent, at `askedAt`
 * (`performance.now`). The response must not overwrite them.
 */
export async function readUnsyncedIds(askedAt: number): Promise<UnsyncedIds> {
  const waiting = new Set(dbService.isAvailable ? await dbService.syncLog.getUnsyncedRowIds() : []);
  return { has: (id) => waiting.has(id) || (sentTimes.get(id) ?? -1) > askedAt || isDeletedSince(id, askedAt) };
}

/** Whether the window shows the message in a state that isn't on the disk yet, such as a streaming reply. */
export function isMessageUnwritten(conversationId: string, messageId: string): boolean {
  const message = useChatStore.getState().messagesMap[conversationId]?.find((it) => it.id === messageId);
  return message !== undefined && !isMessagePersisted(message);
}

/** Whether the window shows messages of the conversation that aren't on the disk yet. */
export function hasUnwrittenMessages(conversationId: string): boolean {
  return (useChatStore.getState().messagesMap[conversationId] ?? []).some((message) => !isMessagePersisted(message));
}

/** Whether the conversation has messages that exist only on this device. */
export async function hasUnsyncedMessages(conversationId: string): Promise<boolean> {
  return hasUnwrittenMessages(conversationId) || dbService.messages.hasUnsynced(conversationId);
}
