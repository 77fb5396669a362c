/*
 * Writes the user's changes to conversations to the local database, then logs them for the cloud.
 * Field versions are renewed at once, while the write itself waits in a queue and reads the chat
 * store again when its turn comes. The log entry follows the local write.
 */
import { useChatStore } from '../chat/chatStore';
import { nowIso } from '../foundation/ids';
import type { Conversation } from '../foundation/records/conversation';
import type { RecordChange } from '../persistence/changedRecords';
import { createWriteQueue } from '../persistence/createWriteQueue';
import { dbService } from '../persistence/dbService';
import {
  changedSyncedFields,
  getConversationFieldVersions,
  renewConversationFieldVersions,
} from './conversationFieldVersions';
import { isRemoteConversationApplyActive } from './remoteApply';
import { conversationToServerRow } from './rows/conversationToServerRow';
import { serializeCloudEntityMutation } from './serializeCloudEntityMutation';
import { signedInUserId } from './signedInUserId';

/**
 * Stores what the user did to a conversation, and queues it for the cloud. Ephemeral ones are never written, and what a
 * pull changes is written by the pull.
 */
export function persistLocalConversation({ id, before, after }: RecordChange<Conversation>): void {
  // Checked here and not in the queued write, because the counter is raised only around the store
  // update and may be down again by then. For a deletion `after` is null, so `before` tells
  // whether it was ephemeral.
  if ((after ?? before)?.ephemeral || isRemoteConversationApplyActive()) return;
  if (after) renewConversationFieldVersions(id, changedSyncedFields(before, after));
  queueWrite(id, before);
}

const queueWrite = createWriteQueue<Conversation | null>(
  'conversation',
  serializeCloudEntityMutation,
  async (id, before) => {
    // Stores the state of this moment, not the one that queued the write. A conversation that was
    // created and is gone again by now has neither `after` nor `before`, and nothing is written.
    const after = useChatStore.getState().conversations.find((it) => it.id === id);
    if (after) await storeConversation(before, after);
    else if (before) await deleteConversation(before);
  },
);

async function storeConversation(before: Conversation | null, after: Conversation): Promise<void> {
  const conversation = { ...after, fieldVersions: getConversationFieldVersions(after.id) };
  const isUpdated = await dbService.conversations.update(after.id, conversation);
  if (!isUpdated) await dbService.conversations.create(conversation);
  // A turn changes only the time and the number of messages, which the server counts by itself.
  if (changedSyncedFields(before, after).length > 0) await appendToSyncLog(conversation, before ? 'UPDATE' : 'INSERT');
}

async function deleteConversation(conversation: Conversation): Promise<void> {
  const deletedAt = nowIso();
  const fieldVersions = { ...getConversationFieldVersions(conversation.id), deleted_at: deletedAt };
  await dbService.conversations.delete(conversation.id);
  // A deletion travels as an update that sets `deleted_at`, with the same time as field version
  // and `updatedAt`. The row is built from the earlier state, because the store no longer has the
  // conversation.
  await appendToSyncLog({ ...conversation, fieldVersions, updatedAt: deletedAt }, 'UPDATE', { deleted_at: deletedAt });
}

async function appendToSyncLog(
  conversation: Conversation,
  operation: 'INSERT' | 'UPDATE',
  deletion: { deleted_at?: string } = {},
): Promise<void> {
  const userId = signedInUserId();
  // Without a signed-in user, or outside the cloud scope, the change stays in the local database
  // only.
  if (!userId || conversation.storageScope !== 'cloud') return;
  await dbService.syncLog.append({
    table_name: 'chat.conversations',
    row_id: conversation.id,
    operation,
    payload: JSON.stringify({ ...conversationToServerRow(conversation, userId), ...deletion }),
  });
}
