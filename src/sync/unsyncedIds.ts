import { useChatStore } from '../chat/chatStore';
import { isMessagePersisted } from '../mirror/persistMessages';
import { dbService } from '../persistence/dbService';

const ALL = Number.MAX_SAFE_INTEGER;

/** The rows with a change that the cloud hasn't confirmed. Nothing that arrives from there may overwrite them. */
export async function readUnsyncedIds(): Promise<ReadonlySet<string>> {
  const entries = await dbService.syncLog.getUnsynced(ALL);
  return new Set(entries.map((entry) => entry.row_id));
}

/** Whether the window shows the message in a state that isn't even on the disk yet, such as a reply that streams. */
export function isMessageUnwritten(conversationId: string, messageId: string): boolean {
  const message = useChatStore.getState().messagesMap[conversationId]?.find((it) => it.id === messageId);
  return message !== undefined && !isMessagePersisted(message);
}

/** Whether the conversation holds something that exists on this device alone. */
export async function hasUnsyncedMessages(conversationId: string, unsyncedIds: ReadonlySet<string>): Promise<boolean> {
  const shown = useChatStore.getState().messagesMap[conversationId] ?? [];
  if (shown.some((message) => !isMessagePersisted(message))) return true;
  if (unsyncedIds.size === 0) return false;
  const stored = await dbService.messages.listByConversation(conversationId);
  return stored.some(({ id }) => unsyncedIds.has(id));
}
