import type { ChatState } from '../chat/chatState';
import { useChatStore } from '../chat/chatStore';
import { findCommitteeBlock } from '../foundation/contentBlocks';
import type { Attachment } from '../foundation/records/attachment';
import type { Message } from '../foundation/records/message';
import { dbService } from '../persistence/dbService';
import { serializeCloudEntityMutation } from '../persistence/serializeCloudEntityMutation';
import { createWriteQueue } from './createWriteQueue';
import { buildMessageSyncLogEntry } from './messageSyncLog';
import { triggerCloudPush } from './triggerCloudPush';
import { withLastingAddresses } from './withLastingAddresses';

/** Messages that are on the disk as they are, or on their way there. */
const handledMessages = new WeakSet<Message>();
/** Those that are on the disk as they are. */
const persistedMessages = new WeakSet<Message>();
const persistedIds = new Set<string>();
const persistedAttachments = new WeakSet<Attachment[]>();

/** For whoever reads or stores messages itself: the mirror writes them only when they change again. */
export function markMessagesPersisted(messages: readonly Message[]): void {
  for (const message of messages) {
    handledMessages.add(message);
    persistedMessages.add(message);
    persistedIds.add(message.id);
    persistedAttachments.add(message.attachments);
  }
}

/** False for what is still being written, or streamed. */
export function isMessagePersisted(message: Message): boolean {
  return persistedMessages.has(message);
}

/** Writes the messages that have settled or changed between two states of the chat store. Deletions are not its work. */
export function persistMessages(before: ChatState, after: ChatState): void {
  if (before.messagesMap === after.messagesMap) return;
  for (const [conversationId, messages] of Object.entries(after.messagesMap)) {
    if (messages === before.messagesMap[conversationId]) continue;
    const changed = messages.filter((message) => !handledMessages.has(message) && isStorable(message));
    if (changed.length === 0 || !isStoredConversation(after, conversationId)) continue;
    for (const message of changed) {
      handledMessages.add(message);
      queueWrite(message.id, conversationId);
    }
  }
}

const queueWrite = createWriteQueue<string>('message', serializeCloudEntityMutation, async (id, conversationId) => {
  const message = useChatStore.getState().messagesMap[conversationId]?.find((it) => it.id === id);
  if (!message || !isStorable(message)) return;
  const isNew = !persistedIds.has(id);
  const hasNewAttachments = isNew || !persistedAttachments.has(message.attachments);
  const stored: Message = {
    ...message,
    status: message.status === 'streaming' ? 'stopped' : message.status,
    attachments: hasNewAttachments ? await withLastingAddresses(message.attachments) : message.attachments,
  };
  if (isNew) {
    await dbService.messages.persistLocalCreate(stored, buildMessageSyncLogEntry(stored, 'INSERT'));
  } else {
    const changes = hasNewAttachments ? stored : { ...stored, attachments: undefined };
    await dbService.messages.persistLocalUpdate(id, changes, buildMessageSyncLogEntry(stored, 'UPDATE'));
  }
  triggerCloudPush();
  markMessagesPersisted([message]);
});

/** A reply is stored when it has ended; one of several models as soon as the first of them has answered. */
function isStorable({ status, contentBlocks }: Message): boolean {
  if (status !== 'streaming') return status !== 'pending';
  return findCommitteeBlock(contentBlocks)?.responses.some((it) => it.completedAt) ?? false;
}

function isStoredConversation({ conversations }: ChatState, conversationId: string): boolean {
  return conversations.some((it) => it.id === conversationId && !it.ephemeral);
}
