import { AUTH_BACKEND_URL } from '../../../common/buildSettings';
import { apiClient } from '../api/apiClient';

/** Binds a local-storage key to one account of one deployment. */
export interface AccountStorageScope {
  authority: string;
  accountId: string;
}

/** Returns the origin of an http or https URL without credentials, path, query and fragment. Otherwise null. */
export function accountOrigin(url: string): string | null {
  const address = url.trim();
  if (!URL.canParse(address)) return null;
  const { protocol, username, password, pathname, search, hash, origin } = new URL(address);
  const isBare = !username && !password && pathname === '/' && !search && !hash;
  return isBare && (protocol === 'https:' || protocol === 'http:') ? origin.toLowerCase() : null;
}

export function accountAuthority(authBackendUrl: string, apiBaseUrl: string): string | null {
  const authOrigin = accountOrigin(authBackendUrl);
  const apiOrigin = accountOrigin(apiBaseUrl);
  return authOrigin && apiOrigin ? `${authOrigin}\0${apiOrigin}` : null;
}

export function currentAccountAuthority(): string | null {
  return accountAuthority(AUTH_BACKEND_URL, apiClient.getBaseUrl());
}

export function accountStorageScope(accountId: string | null | undefined): AccountStorageScope | null {
  const id = accountId?.trim();
  const authority = currentAccountAuthority();
  return id && authority ? { authority, accountId: id } : null;
}

export function isSameStorageScope(a: AccountStorageScope | null, b: AccountStorageScope | null): boolean {
  return a?.authority === b?.authority && a?.accountId === b?.accountId;
}

/** Returns the prefix that the keys of all accounts of one deployment share. */
export function accountStorageKeyPrefix(key: string, authority: string): string {
  if (!key.trim() || !authority.trim()) {
    throw new TypeError('Account storage requires a key and deployment authority');
  }
  return `${key.trim()}:account-v1:${encodeURIComponent(authority.trim())}:`;
}

export function accountStorageKey(key: string, { authority, accountId }: AccountStorageScope): string {
  if (!key.trim() || !authority.trim() || !accountId.trim()) {
    throw new TypeError('Account storage requires a key, authority, and account id');
  }
  return accountStorageKeyPrefix(key, authority) + encodeURIComponent(accountId.trim());
}

export function getBrowserStorage(): Storage | null {
  try {
    return globalThis.localStorage ?? null;
  } catch {
    // Browsers that block storage throw as soon as the property is read.
    return null;
  }
}

export function readAccountStorage(
  storage: Storage | null,
  key: string,
  scope: AccountStorageScope | null,
): string | null {
  if (!storage || !scope) return null;
  try {
    return storage.getItem(accountStorageKey(key, scope));
  } catch {
    return null;
  }
}

/** Returns false if nothing was written: no storage, no account, or the storage is full. */
export function writeAccountStorage(
  storage: Storage | null,
  key: string,
  scope: AccountStorageScope | null,
  value: string,
): boolean {
  if (!storage || !scope) return false;
  try {
    storage.setItem(accountStorageKey(key, scope), value);
    return true;
  } catch {
    return false;
  }
}

export function removeAccountStorage(storage: Storage | null, key: string, scope: AccountStorageScope | null): boolean {
  if (!storage || !scope) return false;
  try {
    storage.removeItem(accountStorageKey(key, scope));
    return true;
  } catch {
    return false;
  }
}

/** Removes a key that isn't bound to an account. */
export function removeStorageKey(storage: Storage | null, key: string): void {
  try {
    storage?.removeItem(key);
  } catch {
    // Nothing to remove: the storage can't be accessed.
  }
}
