import { signedInUserId } from '../foundation/account/signedInUserId';
import { dbService } from '../persistence/dbService';

export const backfillDoneKey = (userId: string) => `cloudBackfillDoneV2:${userId}`;

/** Whether all that was stored before the account synced is on its way to the cloud, so that a repair loses nothing. */
export async function ensureLocalBackfillBeforeTranscriptRepair(): Promise<boolean> {
  const userId = signedInUserId();
  return userId !== null && (await dbService.settings.get(backfillDoneKey(userId), false));
}
