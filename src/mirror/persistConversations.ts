import { useChatStore } from '../chat/chatStore';
import { nowIso } from '../foundation/ids';
import type { Conversation } from '../foundation/records/conversation';
import { dbService } from '../persistence/dbService';
import { serializeCloudEntityMutation } from '../persistence/serializeCloudEntityMutation';
import { localProfileOwner } from './authorizeLocalProfileAccess';
import type { RecordChange } from './changedRecords';
import {
  changedSyncedFields,
  getConversationFieldVersions,
  renewConversationFieldVersions,
} from './conversationFieldVersions';
import { createWriteQueue } from './createWriteQueue';
import { conversationToServerRow } from './rows/conversationToServerRow';
import { triggerCloudPush } from './triggerCloudPush';

/** Stores what the user did to a conversation, and queues it for the cloud. Ephemeral ones are never written. */
export function persistLocalConversation({ id, before, after }: RecordChange<Conversation>): void {
  if ((after ?? before)?.ephemeral) return;
  if (after) renewConversationFieldVersions(id, changedSyncedFields(before, after));
  queueWrite(id, before);
}

const queueWrite = createWriteQueue<Conversation | null>(
  'conversation',
  serializeCloudEntityMutation,
  async (id, before) => {
    const after = useChatStore.getState().conversations.find((it) => it.id === id);
    if (after) await storeConversation(before, after);
    else if (before) await deleteConversation(before);
  },
);

// The entry comes first: should the app be killed in between, the change comes back from the cloud.

async function storeConversation(before: Conversation | null, after: Conversation): Promise<void> {
  const conversation = { ...after, fieldVersions: getConversationFieldVersions(after.id) };
  // A turn changes only the time and the number of messages, which the server counts by itself.
  if (changedSyncedFields(before, after).length > 0)
    await queueConversation(conversation, before ? 'UPDATE' : 'INSERT');
  await writeConversation(conversation);
}

async function deleteConversation(conversation: Conversation): Promise<void> {
  const deletedAt = nowIso();
  const fieldVersions = { ...getConversationFieldVersions(conversation.id), deleted_at: deletedAt };
  await queueConversation({ ...conversation, fieldVersions, updatedAt: deletedAt }, 'UPDATE', {
    deleted_at: deletedAt,
  });
  await dbService.conversations.delete(conversation.id);
}

export async function writeConversation(conversation: Conversation): Promise<void> {
  const isUpdated = await dbService.conversations.update(conversation.id, conversation);
  if (!isUpdated) await dbService.conversations.create(conversation);
}

/** Puts a conversation on its way to the cloud, as it is in the given record. */
export async function queueConversation(
  conversation: Conversation,
  operation: 'INSERT' | 'UPDATE',
  deletion: { deleted_at?: string | null } = {},
): Promise<void> {
  const userId = localProfileOwner();
  if (!userId || conversation.storageScope !== 'cloud') return;
  await dbService.syncLog.append({
    table_name: 'chat.conversations',
    row_id: conversation.id,
    operation,
    payload: JSON.stringify({ ...conversationToServerRow(conversation, userId), ...deletion }),
  });
  triggerCloudPush();
}
