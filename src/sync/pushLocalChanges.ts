import type { SyncLogEntry } from '../../desktop-host/bridges/bridgeTypes';
import { dbService } from '../persistence/dbService';
import { evaluatePushAccounting } from './evaluatePushAccounting';
import { type SyncChange, syncApi } from './syncApi';
import { answerOf, during, type SyncRun } from './syncRun';
import { useSyncStatusStore } from './syncStatusStore';

const PUSH_BATCH_SIZE = 100;
const READ_LIMIT = 10 * PUSH_BATCH_SIZE;

/** What others refer to goes first. */
const PUSH_TABLE_PRIORITY = ['chat.projects', 'chat.conversations', 'chat.messages'];

/**
 * Sends the sync log to the cloud, oldest first. What the cloud refuses stays in the log and doesn't hold back the rest.
 * Takes no turn of `serializeCloudEntityMutation`: what the user writes must reach the disk also while the cloud is slow.
 */
export async function pushLocalChanges(run: SyncRun): Promise<void> {
  const status = useSyncStatusStore.getState();
  let refused: SyncLogEntry[] = [];
  let isAnythingSent = false;
  for (;;) {
    const unsynced = await during(run, dbService.syncLog.getUnsynced(READ_LIMIT));
    const refusedIds = new Set(refused.map((entry) => entry.id));
    const batch = unsynced
      .filter((entry) => !entry.table_name.startsWith('reading_') && !refusedIds.has(entry.id))
      .slice(0, PUSH_BATCH_SIZE)
      .sort((a, b) => priorityOf(a) - priorityOf(b));
    if (batch.length === 0) break;
    if (!isAnythingSent) status.setStatus('syncing');
    isAnythingSent = true;
    status.setPending(batch.length);

    const push = syncApi.push(batch.map(toSyncChange));
    const { applied, errors } = await answerOf(run, '[cloud-sync] Push failed:', push);
    const { failedIndices, malformed } = evaluatePushAccounting(batch.length, applied, errors);
    if (failedIndices.size > 0) {
      const reason = malformed ? 'malformed server push accounting' : errors;
      console.warn(`[cloud-sync] Push applied ${applied}/${batch.length}; ${failedIndices.size} errored:`, reason);
    }
    refused.push(...batch.filter((_, position) => failedIndices.has(position)));
    const accepted = batch.filter((_, position) => !failedIndices.has(position));
    // Sent again later, an older state of a row would replace the newer one that the cloud has by now.
    const isOutdated = (entry: SyncLogEntry) =>
      accepted.some((it) => it.row_id === entry.row_id && it.table_name === entry.table_name && it.id > entry.id);
    const done = [...accepted, ...refused.filter(isOutdated)];
    refused = refused.filter((entry) => !isOutdated(entry));
    if (done.length > 0) await during(run, dbService.syncLog.markSynced(done.map((entry) => entry.id)));
    if (malformed) break;
  }
  await during(run, dbService.syncLog.pruneSynced());
  if (refused.length > 0) status.setStatus('error');
  else if (isAnythingSent) status.markSynced();
}

function priorityOf({ table_name }: SyncLogEntry): number {
  const priority = PUSH_TABLE_PRIORITY.indexOf(table_name);
  return priority === -1 ? PUSH_TABLE_PRIORITY.length : priority;
}

function toSyncChange({ table_name, operation, payload, row_id }: SyncLogEntry): SyncChange {
  return { table: table_name, operation, data: payload === null ? { id: row_id } : JSON.parse(payload) };
}
