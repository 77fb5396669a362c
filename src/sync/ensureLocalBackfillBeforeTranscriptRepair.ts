import { signedInUserId } from '../foundation/account/signedInUserId';
import { dbService } from '../persistence/dbService';

export const backfillDoneKey = (userId: string) => `cloudBackfillDoneV2:${userId}`;

/**
 * Whether everything that was stored before the account synced is queued for the cloud, so that a repair can't delete
 * it.
 */
export async function ensureLocalBackfillBeforeTranscriptRepair(): Promise<boolean> {
  const userId = signedInUserId();
  return userId !== null && (await dbService.settings.get(backfillDoneKey(userId), false));
}
