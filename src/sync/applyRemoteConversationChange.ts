import { textOrNull } from '../../common/jsonObject';
import { useChatStore } from '../chat/chatStore';
import { isSameModel } from '../chat/models/modelSelection';
import { useModelsStore } from '../chat/models/modelsStore';
import { isAnsweredByCloud } from '../foundation/messageParts/isAnsweredByCloud';
import type { Conversation } from '../foundation/records/conversation';
import { getConversationFieldVersions, setConversationFieldVersions } from '../mirror/conversationFieldVersions';
import { conversationQueue, conversationSyncLogEntry } from '../mirror/persistConversations';
import { withRemoteConversationApply } from '../mirror/remoteApply';
import { dbService } from '../persistence/dbService';
import { takeBackDeletion } from './bringBackConversation';
import { mergeRemoteConversationFields } from './mergeRemoteConversationFields';
import { serverRowToConversation, toFieldVersions, toServerOwnedFields } from './rows/serverRowToConversation';
import { serverObject } from './rows/serverValues';
import type { PulledChange } from './syncApi';
import { hasUnsyncedMessages, hasUnwrittenMessages, type UnsyncedIds } from './unsyncedIds';

type RemoteChange = Pick<PulledChange, 'row_id' | 'operation' | 'data'>;

/**
 * Takes over what happened to a conversation elsewhere. Runs in a turn of `serializeCloudEntityMutation`. Who brings many
 * new ones can collect them with `show`, so that the window draws them at once.
 */
export async function applyRemoteConversationChange(
  { row_id: id, operation, data }: RemoteChange,
  isStillCurrent: () => boolean,
  unsyncedIds: UnsyncedIds,
  show: (add: () => void) => void = (add) => add(),
): Promise<void> {
  if (!isStillCurrent()) return;
  const row = serverObject(data);
  const known = findConversation(id) ?? (await dbService.conversations.getById(id));
  if (!isStillCurrent() || known?.storageScope === 'device' || known?.ephemeral) return;
  if (operation === 'DELETE' || row.deleted_at) return applyDeletion(id, row, isStillCurrent);
  if (!data) throw new Error(`[conversation-pull] ${operation} ${id} is missing its row payload.`);

  if (findConversation(id)) await mergeInto(id, row, isStillCurrent);
  // One that is known here and doesn't show was deleted. That may not have reached the cloud yet.
  else if (!unsyncedIds.has(id)) {
    const conversation = serverRowToConversation(id, row);
    await dbService.conversations.persistLocal(conversation);
    if (!isStillCurrent()) return;
    setConversationFieldVersions(id, conversation.fieldVersions ?? {});
    show(() => withRemoteConversationApply(() => useChatStore.getState().upsertRemoteConversation(conversation)));
  }
}

async function mergeInto(id: string, row: Record<string, unknown>, isStillCurrent: () => boolean): Promise<void> {
  const remoteUpdatedAt = textOrNull(row.updated_at) ?? '';
  const { updatedAt: timeBefore = '' } = findConversation(id) ?? {};
  // The time goes back when the last message is deleted. With something unsent the cloud doesn't know the latest.
  const goesBack = remoteUpdatedAt !== '' && remoteUpdatedAt < timeBefore && !(await hasUnsyncedMessages(id));
  const local = findConversation(id);
  if (!local || !isStillCurrent()) return;
  const { updatedAt, defaultModelId, models } = local;
  const merged = mergeRemoteConversationFields(
    row,
    toFieldVersions(row),
    remoteUpdatedAt,
    getConversationFieldVersions(id),
    updatedAt,
  );
  const patch: Partial<Conversation> = { ...merged.patch, ...toServerOwnedFields(row) };
  if (goesBack && updatedAt === timeBefore) patch.updatedAt = remoteUpdatedAt;
  // The server's name for a cloud model can also be the name of a model that the user pays for with an own key.
  if (patch.defaultModelId && isModelOf(patch.defaultModelId, defaultModelId)) delete patch.defaultModelId;
  // An equal list would still be another one, for which views are drawn again.
  if (patch.models?.join() === models?.join()) delete patch.models;
  if (merged.changed) setConversationFieldVersions(id, merged.mergedFieldVersions);
  withRemoteConversationApply(() =>
    useChatStore.getState().applyRemoteConversationPatch(id, patch, remoteUpdatedAt || undefined),
  );

  // Written as the store has it now: what the user changes meanwhile is newer and follows.
  const conversation = findConversation(id);
  if (!conversation || !isStillCurrent()) return;
  const latest = { ...conversation, fieldVersions: getConversationFieldVersions(id) };
  // What the user has changed meanwhile must not be stored without its way to the cloud.
  const entry = conversationQueue.isPending(id) ? conversationSyncLogEntry(latest, 'UPDATE') : null;
  await dbService.conversations.persistLocal(latest, entry);
}

function isModelOf(serverModelId: string, localModelId: string | null): boolean {
  const model = localModelId ? useModelsStore.getState().getModelById(localModelId) : undefined;
  return model !== undefined && isSameModel(serverModelId, model);
}

async function applyDeletion(id: string, row: Record<string, unknown>, isStillCurrent: () => boolean): Promise<void> {
  // Whoever reads the whole history anew meets all that were ever deleted.
  if (!findConversation(id)) return;
  // What was written here may have reached the cloud before this device heard of the deletion.
  const isUnseen = (await hasUnsyncedMessages(id)) || (await isWrittenSince(id, toFieldVersions(row).deleted_at));
  if (!isStillCurrent() || !findConversation(id)) return;
  // The user may have gone on writing meanwhile.
  if (isUnseen || hasUnwrittenMessages(id)) return bringBack(id, row, isStillCurrent);
  // It goes from the screen first, so that nobody writes there meanwhile.
  withRemoteConversationApply(() => useChatStore.getState().applyRemoteConversationDelete(id));
  setConversationFieldVersions(id, {});
  await dbService.conversations.update(id, { fieldVersions: {} });
  await dbService.conversations.delete(id);
}

async function isWrittenSince(conversationId: string, seenUntil = ''): Promise<boolean> {
  const messages = seenUntil ? await dbService.messages.listStates(conversationId) : [];
  return messages.some(({ role, model_id: modelId, created_at }) => {
    // The cloud's own version of a reply can be a little younger than the one that was seen.
    const isCloudReply = role !== 'user' && isAnsweredByCloud({ modelId, contentBlocks: null });
    return created_at > seenUntil && !isCloudReply;
  });
}

/** Whoever deleted the conversation elsewhere had not seen what was written here since. So it stays. */
async function bringBack(id: string, row: Record<string, unknown>, isStillCurrent: () => boolean): Promise<void> {
  await mergeInto(id, row, isStillCurrent);
  const conversation = findConversation(id);
  if (!conversation || !isStillCurrent()) return;
  const { deleted_at = '' } = toFieldVersions(row);
  setConversationFieldVersions(id, { ...getConversationFieldVersions(id), deleted_at });
  await takeBackDeletion(conversation);
}

function findConversation(id: string): Conversation | undefined {
  return useChatStore.getState().conversations.find((it) => it.id === id);
}
