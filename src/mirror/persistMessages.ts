import type { ChatState } from '../chat/chatState';
import { useChatStore } from '../chat/chatStore';
import { findCommitteeBlock } from '../foundation/messageParts/contentBlocks';
import type { Attachment } from '../foundation/records/attachment';
import type { Message } from '../foundation/records/message';
import { dbService } from '../persistence/dbService';
import { serializeLocalChange } from '../persistence/serializeCloudEntityMutation';
import { createWriteQueue } from './createWriteQueue';
import { buildMessageSyncLogEntry } from './messageSyncLog';
import { persistFiles, withoutLocalContent } from './persistFiles';
import { triggerCloudPush } from './triggerCloudPush';

/** Messages that are on the disk as they are. */
const persistedMessages = new WeakSet<Message>();
/** The latest state of those that are on their way there. */
const queuedMessages = new Map<string, Message>();
const persistedIds = new Set<string>();
const persistedAttachments = new WeakSet<Attachment[]>();

/** For whoever reads or stores messages itself: the mirror writes them only when they change again. */
export function markMessagesPersisted(messages: readonly Message[]): void {
  for (const message of messages) {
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
    const changed = messages.filter(
      (message) => !persistedMessages.has(message) && queuedMessages.get(message.id) !== message && isStorable(message),
    );
    if (changed.length === 0 || !isStoredConversation(after, conversationId)) continue;
    for (const message of changed) {
      queuedMessages.set(message.id, message);
      messageQueue.add(message.id, conversationId);
    }
  }
}

const messageQueue = createWriteQueue<string>('message', serializeLocalChange, async (id, conversationId) => {
  const { messagesMap, streamingMap } = useChatStore.getState();
  const message = messagesMap[conversationId]?.find((it) => it.id === id);
  if (!message || !isStorable(message)) {
    // Deleted or being made anew. What was to be written may still come back, and counts as unwritten then.
    queuedMessages.delete(id);
    return;
  }
  const isNew = !persistedIds.has(id);
  const hasNewFiles = isNew || !persistedAttachments.has(message.attachments);
  const stored: Message = {
    ...message,
    status: message.status === 'streaming' ? 'stopped' : message.status,
    attachments: withoutLocalContent(message.attachments),
  };
  if (isNew) {
    await dbService.messages.persistLocalCreate(stored, buildMessageSyncLogEntry(stored, 'INSERT'));
  } else {
    const changes = hasNewFiles ? stored : { ...stored, attachments: undefined };
    await dbService.messages.persistLocalUpdate(id, changes, buildMessageSyncLogEntry(stored, 'UPDATE'));
  }
  triggerCloudPush();
  markMessagesPersisted([message]);
  if (queuedMessages.get(id) === message) queuedMessages.delete(id);
  // The earlier answer is no longer on the disk. It comes back when nothing comes of the new one.
  const { previousReply } = streamingMap[conversationId] ?? {};
  if (previousReply?.id === id) persistedMessages.delete(previousReply);
  if (hasNewFiles) persistFiles(id, message.attachments);
});

/** A reply is stored when it has ended; one of several models as soon as the first of them has answered. */
function isStorable({ status, contentBlocks }: Message): boolean {
  if (status !== 'streaming') return status !== 'pending';
  return findCommitteeBlock(contentBlocks)?.responses.some((it) => it.completedAt) ?? false;
}

function isStoredConversation({ conversations }: ChatState, conversationId: string): boolean {
  return conversations.some((it) => it.id === conversationId && !it.ephemeral);
}
