import { useChatStore } from '../chat/chatStore';
import { isMessagePersisted } from '../mirror/persistMessages';
import { dbService } from '../persistence/dbService';

/** The rows with a change that the cloud hasn't confirmed. Nothing that arrives from there may overwrite them. */
export async function readUnsyncedIds(): Promise<ReadonlySet<string>> {
  return new Set(await dbService.syncLog.getUnsyncedRowIds());
}

/** Whether the window shows the message in a state that isn't even on the disk yet, such as a reply that streams. */
export function isMessageUnwritten(conversationId: string, messageId: string): boolean {
  const message = useChatStore.getState().messagesMap[conversationId]?.find((it) => it.id === messageId);
  return message !== undefined && !isMessagePersisted(message);
}

/** Whether the conversation holds something that exists on this device alone. */
export async function hasUnsyncedMessages(conversationId: string): Promise<boolean> {
  const shown = useChatStore.getState().messagesMap[conversationId] ?? [];
  return shown.some((message) => !isMessagePersisted(message)) || dbService.messages.hasUnsynced(conversationId);
}
