import { useChatStore } from '../chat/chatStore';
import { forgetDeletion } from '../chat/deletions';
import { cloudNow } from '../foundation/api/cloudClock';
import { nowIso } from '../foundation/ids';
import type { Conversation } from '../foundation/records/conversation';
import { getConversationFieldVersions, setConversationFieldVersions } from '../mirror/conversationFieldVersions';
import { conversationSyncLogEntry } from '../mirror/persistConversations';
import { withRemoteConversationApply } from '../mirror/remoteApply';
import { callTogether } from '../persistence/dbChannel';
import { dbService } from '../persistence/dbService';
import { queueForCloud } from './queueForCloud';

/** Restores a conversation that the user deleted here, on all devices. */
export async function bringBackConversation(id: string, isStillCurrent: () => boolean): Promise<void> {
  const conversation = await dbService.conversations.getById(id);
  if (!conversation || !isStillCurrent()) return;
  forgetDeletion(id);
  setConversationFieldVersions(id, { ...conversation.fieldVersions, ...getConversationFieldVersions(id) });
  withRemoteConversationApply(() => useChatStore.getState().upsertRemoteConversation(conversation));
  await callTogether(() => Promise.all([dbService.conversations.restore(id), takeBackDeletion(conversation)]));
}

/**
 * Undoes a deletion for all devices. Its version is only a moment newer than that of the deletion, so that a user who
 * has seen the latest messages can delete the conversation before receiving this.
 */
export async function takeBackDeletion(conversation: Conversation): Promise<void> {
  const { id } = conversation;
  const versions = getConversationFieldVersions(id);
  const deleted_at = nowIso((Date.parse(versions.deleted_at ?? '') || cloudNow()) + 1);
  setConversationFieldVersions(id, { ...versions, deleted_at });
  const revived = { ...conversation, fieldVersions: getConversationFieldVersions(id) };
  await queueForCloud(conversationSyncLogEntry(revived, 'UPDATE', { deleted_at: null }));
}
