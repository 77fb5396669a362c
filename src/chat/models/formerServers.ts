import { fieldsOf, parseJsonObject, textOf } from '../../../common/jsonObject';
import { getBrowserStorage, readAccountStorage, writeAccountStorage } from '../../foundation/account/accountStorage';
import { currentAccountScope } from '../../foundation/account/currentAccountScope';
import { cloudNow } from '../../foundation/api/cloudClock';
import { nowIso } from '../../foundation/ids';
import type { ProviderConfig } from '../../foundation/records/model';
import { isOwnServer } from './isOwnServer';

/** When the user's own servers were disconnected or replaced by a company's, by provider. */
const STORAGE_KEY = 'quorvanel:former-own-servers';

/**
 * Stores which of the earlier providers no longer are servers of the user's own. Chats from earlier versions have no
 * other mark that they were held there.
 */
export function rememberFormerServers(earlier: Readonly<Record<string, ProviderConfig>>): void {
  const gone = Object.keys(earlier).filter(
    (provider) => isOwnServer(provider, earlier[provider]) && !isOwnServer(provider),
  );
  if (gone.length === 0) return;
  const times = { ...readTimes(), ...Object.fromEntries(gone.map((provider) => [provider, nowIso(cloudNow())])) };
  writeAccountStorage(getBrowserStorage(), STORAGE_KEY, currentAccountScope(), JSON.stringify(times));
}

/** Whether the provider was a server of the user's own after this time, but no longer is. */
export function wasOwnServerAfter(provider: string, time: string): boolean {
  return time < textOf(readTimes()[provider]);
}

function readTimes(): Record<string, unknown> {
  const text = readAccountStorage(getBrowserStorage(), STORAGE_KEY, currentAccountScope());
  return fieldsOf(parseJsonObject(text ?? ''));
}
