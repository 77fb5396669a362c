import type { ActiveStream } from '../chat/chatState';
import { useChatStore } from '../chat/chatStore';
import { isAnsweredByCloud } from '../foundation/messageParts/isAnsweredByCloud';
import type { Attachment } from '../foundation/records/attachment';
import type { Message } from '../foundation/records/message';
import { buildMessageSyncLogEntry } from '../mirror/messageSyncLog';
import { markMessagesPersisted } from '../mirror/persistMessages';
import { withRemoteConversationApply } from '../mirror/remoteApply';
import { isWebAddress, messageToServerRow } from '../mirror/rows/messageToServerRow';
import { dbService } from '../persistence/dbService';
import { bringBackConversation, isUnseenInDeleted } from './bringBackConversation';
import { isStoppedAnswer } from './keptReplies';
import { queueForCloud } from './queueForCloud';
import { serverRowToLocalMessage, toAttachments } from './rows/serverRowToLocalMessage';
import { serverObject } from './rows/serverValues';
import type { PulledChange } from './syncApi';
import { isMessageUnwritten, type UnsyncedIds } from './unsyncedIds';

/**
 * Takes over a message as it is in the cloud, unless a change of this device still has to get there. Runs in a turn of
 * `serializeCloudEntityMutation`.
 */
export async function applyRemoteMessage(
  { row_id: id, operation, data }: Pick<PulledChange, 'row_id' | 'operation' | 'data'>,
  isStillCurrent: () => boolean,
  unsyncedIds: UnsyncedIds,
): Promise<void> {
  if (!isStillCurrent() || unsyncedIds.has(id)) return;
  const row = serverObject(data);
  if (operation === 'DELETE' || row.deleted_at) return applyDeletion(id, isStillCurrent);
  if (!data) throw new Error(`[message-sync] ${operation} ${id} is missing its row payload.`);
  const remote = serverRowToLocalMessage(row);
  if (!remote) throw new Error(`[message-sync] Invalid server row for message ${id}.`);

  const { conversationId } = remote;
  const isWanted = () =>
    !unsyncedIds.has(id) && (findRegeneration(remote) !== null || !isMessageUnwritten(conversationId, id));
  if (!isWanted() || (await isOnDeviceOnly(conversationId)) || isKnown(remote)) return;
  const stopped = await findStoppedReply(remote, row);
  if (stopped) {
    await queueForCloud(buildMessageSyncLogEntry(stopped, 'UPDATE'));
    return;
  }
  if (await isUnseenInDeleted(remote)) await bringBackConversation(conversationId, isStillCurrent);
  // Files that never left this device are unknown to the cloud, so its silence about them means nothing.
  const keepsLocalFiles = toAttachments(row.attachments).length === 0;
  await dbService.messages.upsertRemote(remote, keepsLocalFiles);
  // What the user did to it in this moment is written next, and goes to the cloud.
  if (!isStillCurrent() || !isWanted()) return;
  const message = keepsLocalFiles ? withLocalFiles(remote) : remote;
  markMessagesPersisted([message]);
  const regeneration = findRegeneration(remote);
  if (regeneration) {
    regeneration.previousReply = message;
    return;
  }
  withRemoteConversationApply(() => useChatStore.getState().upsertRemoteMessage(message));
}

/**
 * The cloud doesn't hear of a stop: it finishes the reply, and stores that over the part with which the user was content,
 * or over the earlier answer. Answers these, which then go there again. What an installation sends has a client part; the
 * cloud's own has none.
 */
async function findStoppedReply(remote: Message, row: Record<string, unknown>): Promise<Message | null> {
  if (remote.role !== 'assistant' || remote.status !== 'complete' || serverObject(row.meta).client) return null;
  const known = findShown(remote) ?? (await dbService.messages.getById(remote.id));
  if (!known || known.content === remote.content) return null;
  const isPart = known.status === 'stopped' && isAnsweredByCloud(known) && remote.content.startsWith(known.content);
  return isPart || (await isStoppedAnswer(remote.id, String(row.updated_at))) ? known : null;
}

/** The cloud also sends back what this device told it. Nothing has to be drawn again for that. */
function isKnown(remote: Message): boolean {
  const shown = findRegeneration(remote)?.previousReply ?? findShown(remote);
  const toText = (message: Message) => JSON.stringify(messageToServerRow(message, '', ''));
  return shown !== undefined && toText(shown) === toText(remote);
}

/** The message as it is stored now, with the files of the one on screen. */
export function withLocalFiles(remote: Message): Message {
  const shown = findShown(remote)?.attachments ?? [];
  const isKept = (file: Attachment) => !isWebAddress(file.url) || remote.attachments.some((it) => it.id === file.id);
  const kept = shown.filter(isKept);
  const added = remote.attachments.filter((file) => !kept.some((it) => it.id === file.id));
  return { ...remote, attachments: [...kept, ...added] };
}

/** The stream that makes the same reply anew. When nothing comes of it, the latest earlier answer returns. */
function findRegeneration({ id, conversationId }: Message): ActiveStream | null {
  const stream = useChatStore.getState().streamingMap[conversationId];
  return stream?.assistantMessageId === id && stream.previousReply ? stream : null;
}

function findShown({ id, conversationId }: Message): Message | undefined {
  return useChatStore.getState().messagesMap[conversationId]?.find((it) => it.id === id);
}

async function applyDeletion(id: string, isStillCurrent: () => boolean): Promise<void> {
  const stored = await dbService.messages.getById(id);
  if (!stored || isMessageUnwritten(stored.conversationId, id) || (await isOnDeviceOnly(stored.conversationId))) return;
  if (!isStillCurrent()) return;
  await dbService.messages.delete(id);
  if (!isStillCurrent()) return;
  withRemoteConversationApply(() => useChatStore.getState().removeRemoteMessage(id, stored.conversationId));
}

async function isOnDeviceOnly(conversationId: string): Promise<boolean> {
  const shown = useChatStore.getState().conversations.find((it) => it.id === conversationId);
  const conversation = shown ?? (await dbService.conversations.getById(conversationId));
  return conversation?.storageScope === 'device';
}
