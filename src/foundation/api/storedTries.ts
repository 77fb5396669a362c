import {
  accountStorageScope,
  getBrowserStorage,
  readAccountStorage,
  writeAccountStorage,
} from '../account/accountStorage';

const STORAGE_KEY = 'quorvanel:lost_tries';
const MOST_STORED_TRIES = 50;

/** A try that may have created a record, and when it would have done so, in the cloud's time. */
export interface LostTry {
  idempotencyKey: string;
  fromMs: number;
  toMs: number;
  /** A digest of what the record contains. */
  content: string;
  /** The records that callers already had at that time. */
  knownIds: string[];
}

/** Returns the account's tries that had no response when the app quit, by the digest of what the user wanted. */
export function readStoredTries(accountId: string | undefined): Record<string, LostTry> {
  const stored = readAccountStorage(getBrowserStorage(), STORAGE_KEY, accountStorageScope(accountId));
  try {
    return JSON.parse(stored ?? '{}');
  } catch {
    return {};
  }
}

/** Replaces the stored try, or removes it if `lost` is undefined. */
export function storeTry(accountId: string | undefined, key: string, lost: LostTry | undefined): void {
  const { [key]: _earlier, ...others } = readStoredTries(accountId);
  const tries = Object.entries(others).slice(1 - MOST_STORED_TRIES);
  if (lost) tries.push([key, lost]);
  const text = JSON.stringify(Object.fromEntries(tries));
  writeAccountStorage(getBrowserStorage(), STORAGE_KEY, accountStorageScope(accountId), text);
}
