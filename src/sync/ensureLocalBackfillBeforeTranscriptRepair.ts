import { currentAccountScope } from '../foundation/currentAccountScope';
import { dbService } from '../persistence/dbService';

/** Whether everything that was stored here before sign-in is on its way to the cloud, so that a repair loses nothing. */
export async function ensureLocalBackfillBeforeTranscriptRepair(): Promise<boolean> {
  const accountId = currentAccountScope()?.accountId;
  return accountId !== undefined && (await dbService.settings.get(`cloudBackfillDoneV2:${accountId}`, false));
}
