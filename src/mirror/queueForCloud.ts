import type { SyncLogInput } from '../../desktop-host/bridges/bridgeTypes';
import { dbService } from '../persistence/dbService';
import { triggerCloudPush } from './triggerCloudPush';

/** Puts what is stored already on its way to the cloud. Changes go there together with their write. */
export async function queueForCloud(entry: SyncLogInput | null): Promise<void> {
  if (!entry) return;
  await dbService.syncLog.append(entry);
  triggerCloudPush();
}
