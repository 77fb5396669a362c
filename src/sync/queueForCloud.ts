import type { SyncLogInput } from '../../common/bridge/bridgeTypes';
import { triggerCloudPush } from '../mirror/triggerCloudPush';
import { dbService } from '../persistence/dbService';

/** Puts what is stored already on its way to the cloud. Changes go there together with their write. */
export async function queueForCloud(entry: SyncLogInput | null): Promise<void> {
  if (!entry) return;
  await dbService.syncLog.append(entry);
  triggerCloudPush();
}
