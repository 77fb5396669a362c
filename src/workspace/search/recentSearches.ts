import {
  getBrowserStorage,
  readAccountStorage,
  removeStorageKey,
  writeAccountStorage,
} from '../../foundation/account/accountStorage';
import { currentAccountScope } from '../../foundation/account/currentAccountScope';

const STORAGE_KEY = 'quorvanel:search_history';
const SEARCH_HISTORY_LIMIT = 8;

// Earlier versions stored one list for all accounts on this machine.
removeStorageKey(getBrowserStorage(), STORAGE_KEY);

/** Returns the recent searches of the signed-in account, newest first. Guests have none. */
export function readRecentSearches(): string[] {
  const stored = readAccountStorage(getBrowserStorage(), STORAGE_KEY, currentAccountScope());
  try {
    const searches: unknown = JSON.parse(stored ?? '[]');
    return Array.isArray(searches) ? searches.filter(isSearch).slice(0, SEARCH_HISTORY_LIMIT) : [];
  } catch {
    // An unreadable list counts as an empty one.
    return [];
  }
}

export function recordSearch(query: string): void {
  const search = query.trim();
  if (!search) return;
  const others = readRecentSearches().filter((other) => other !== search);
  write([search, ...others].slice(0, SEARCH_HISTORY_LIMIT));
}

export function clearRecentSearches(): void {
  write([]);
}

function write(searches: string[]): void {
  writeAccountStorage(getBrowserStorage(), STORAGE_KEY, currentAccountScope(), JSON.stringify(searches));
}

function isSearch(value: unknown): value is string {
  return typeof value === 'string' && value !== '';
}
