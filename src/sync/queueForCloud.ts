import type { SyncLogInput } from '../../common/bridge/bridgeTypes';
import { triggerCloudPush } from '../mirror/triggerCloudPush';
import { dbService } from '../persistence/dbService';

/** Queues a record that is already stored. Changes by the user are queued together with their write instead. */
export async function queueForCloud(entry: SyncLogInput | null): Promise<void> {
  if (!entry) return;
  await dbService.syncLog.append(entry);
  triggerCloudPush();
}
