import { useChatStore } from '../chat/chatStore';
import { forgetDeletion, isDeletedHere } from '../chat/deletions';
import type { Message } from '../foundation/records/message';
import {
  getConversationFieldVersions,
  renewConversationFieldVersions,
  setConversationFieldVersions,
} from '../mirror/conversationFieldVersions';
import { conversationSyncLogEntry } from '../mirror/persistConversations';
import { withRemoteConversationApply } from '../mirror/remoteApply';
import { dbService } from '../persistence/dbService';
import { queueForCloud } from './queueForCloud';
import type { UnsyncedIds } from './unsyncedIds';

/**
 * Whether the user deleted the message's conversation here without having seen the message: it was on its way from another
 * device. Times can't tell, since both devices may have written there last.
 */
export async function isUnseenInDeleted(
  { id, conversationId, role }: Message,
  unsyncedIds: UnsyncedIds,
): Promise<boolean> {
  if (role !== 'user' || useChatStore.getState().conversations.some((it) => it.id === conversationId)) return false;
  const isDeleted = isDeletedHere(conversationId) || unsyncedIds.has(conversationId);
  return isDeleted && (await dbService.messages.getById(id)) === null;
}

/** Takes back the deletion of a conversation, for all devices. */
export async function bringBackConversation(id: string, isStillCurrent: () => boolean): Promise<void> {
  await dbService.conversations.restore(id);
  const conversation = await dbService.conversations.getById(id);
  if (!conversation || !isStillCurrent()) return;
  forgetDeletion(id);
  setConversationFieldVersions(id, { ...conversation.fieldVersions, ...getConversationFieldVersions(id) });
  renewConversationFieldVersions(id, ['deleted_at']);
  const revived = { ...conversation, fieldVersions: getConversationFieldVersions(id) };
  withRemoteConversationApply(() => useChatStore.getState().upsertRemoteConversation(revived));
  await queueForCloud(conversationSyncLogEntry(revived, 'UPDATE', { deleted_at: null }));
}
