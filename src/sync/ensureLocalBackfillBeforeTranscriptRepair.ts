import { dbService } from '../persistence/dbService';
import { signedInUserId } from './signedInUserId';

/** Whether all that was stored before the account synced is on its way to the cloud, so that a repair loses nothing. */
export async function ensureLocalBackfillBeforeTranscriptRepair(): Promise<boolean> {
  const userId = signedInUserId();
  return userId !== null && (await dbService.settings.get(`cloudBackfillDoneV2:${userId}`, false));
}
