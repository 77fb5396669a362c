import { useChatStore } from '../chat/chatStore';
import { isDeletedSince } from '../chat/deletions';
import { isMessagePersisted } from '../mirror/persistMessages';
import { dbService } from '../persistence/dbService';

export type UnsyncedIds = Pick<ReadonlySet<string>, 'has'>;

/** When the cloud had taken each row that this page has sent. */
const sentTimes = new Map<string, number>();

/** To be called before the queue forgets them. */
export function noteSentRows(ids: readonly string[]): void {
  for (const id of ids) sentTimes.set(id, performance.now());
}

/**
 * The rows with a change that the cloud hadn't confirmed when it was asked, at that moment of `performance.now`. Nothing
 * that it answered may overwrite them.
 */
export async function readUnsyncedIds(askedAt: number): Promise<UnsyncedIds> {
  const waiting = new Set(dbService.isAvailable ? await dbService.syncLog.getUnsyncedRowIds() : []);
  return { has: (id) => waiting.has(id) || (sentTimes.get(id) ?? -1) > askedAt || isDeletedSince(id, askedAt) };
}

/** Whether the window shows the message in a state that isn't even on the disk yet, such as a reply that streams. */
export function isMessageUnwritten(conversationId: string, messageId: string): boolean {
  const message = useChatStore.getState().messagesMap[conversationId]?.find((it) => it.id === messageId);
  return message !== undefined && !isMessagePersisted(message);
}

/** Whether the window shows any such message in the conversation. */
export function hasUnwrittenMessages(conversationId: string): boolean {
  return (useChatStore.getState().messagesMap[conversationId] ?? []).some((message) => !isMessagePersisted(message));
}

/** Whether the conversation holds something that exists on this device alone. */
export async function hasUnsyncedMessages(conversationId: string): Promise<boolean> {
  return hasUnwrittenMessages(conversationId) || dbService.messages.hasUnsynced(conversationId);
}
