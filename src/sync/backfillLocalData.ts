import type { Conversation } from '../foundation/records/conversation';
import {
  getConversationFieldVersions,
  mintConversationFieldVersions,
  setConversationFieldVersions,
} from '../mirror/conversationFieldVersions';
import { isLeftToCloud, messageSyncLogEntry } from '../mirror/messageSyncLog';
import { conversationSyncLogEntry } from '../mirror/persistConversations';
import { projectSyncLogEntry } from '../mirror/persistProjects';
import { dbService } from '../persistence/dbService';
import { serializeCloudEntityMutation } from '../persistence/serializeCloudEntityMutation';
import { backfillDoneKey } from './ensureLocalBackfillBeforeTranscriptRepair';
import { queueForCloud } from './queueForCloud';
import { during, type SyncRun } from './syncRun';

/**
 * Queues, once for an account on this device, all that was stored before it synced. `force` queues it again. The web
 * build stores nothing.
 */
export async function backfillLocalData(run: SyncRun, force = false): Promise<void> {
  if (!dbService.isAvailable || (run.isBackfilled && !force)) return;
  const doneKey = backfillDoneKey(run.userId);
  if (force || !(await during(run, dbService.settings.get(doneKey, false)))) {
    console.log('[backfill] Uploading pre-sign-in local data to the cloud…');
    let count = 0;
    for (const project of await during(run, dbService.projects.list())) {
      await during(run, queueForCloud(projectSyncLogEntry(project, 'INSERT')));
      count++;
    }
    for (const { id, storageScope } of await during(run, dbService.conversations.list())) {
      if (storageScope !== 'cloud') continue;
      // One at a time, so that what the user writes meanwhile doesn't wait for all of them.
      count += await during(
        run,
        serializeCloudEntityMutation(() => queueWithMessages(id, run.userId)),
      );
    }
    await during(run, dbService.settings.set(doneKey, true));
    console.log(`[backfill] Enqueued ${count} rows for cloud upload.`);
  }
  run.isBackfilled = true;
}

async function queueWithMessages(conversationId: string, userId: string): Promise<number> {
  const conversation = await dbService.conversations.getById(conversationId);
  if (!conversation) return 0;
  const messages = await dbService.messages.listByConversation(conversationId);
  const settled = messages.filter(
    (message) => message.status !== 'pending' && message.status !== 'streaming' && !isLeftToCloud(message),
  );
  const versioned = { ...conversation, fieldVersions: versionsOf(conversation) };
  await queueForCloud(conversationSyncLogEntry(versioned, 'INSERT'));
  for (const message of settled) await dbService.syncLog.append(messageSyncLogEntry(message, 'INSERT', userId));
  return 1 + settled.length;
}

function versionsOf({ id, fieldVersions = {}, updatedAt, createdAt }: Conversation): Record<string, string> {
  if (Object.keys(fieldVersions).length > 0) return fieldVersions;
  const minted = mintConversationFieldVersions(updatedAt || createdAt);
  // What the user has changed since the start is newer.
  setConversationFieldVersions(id, { ...minted, ...getConversationFieldVersions(id) });
  return minted;
}
