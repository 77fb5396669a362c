import { createHash } from 'node:crypto';
import { existsSync, statSync } from 'node:fs';
import { isAbsolute, join } from 'node:path';
import { type ProfileBinding, readProfileBinding } from '../database/profileBinding';
import { withDatabase } from '../database/withDatabase';
import { replacePrivateFile } from '../replacePrivateFile';

/** An account, and the cloud endpoints through which it is reached. */
export interface ProfileOwner {
  userDataPath: string;
  authority: string;
  accountId: string;
}

export interface ProfileLocation {
  /**
   * "account": the account's own folder. "legacy": the database that all accounts shared in older versions, bound to
   * this account. "legacy-recovery": the same file, but the user must first decide which account it belongs to.
   */
  kind: 'account' | 'legacy' | 'legacy-recovery';
  databasePath: string;
}

/** Returns which database an account gets. In doubt it is the account's own, never that of another account. */
export function resolveProfileLocation(owner: ProfileOwner): ProfileLocation {
  const account = locateAccountProfile(owner);
  const legacyDatabasePath = getLegacyDatabasePath(owner.userDataPath);
  const hasOwnProfile = exists(account.folder, { ifUnknown: true }) || exists(account.marker, { ifUnknown: true });
  if (hasOwnProfile || !exists(legacyDatabasePath, { ifUnknown: false })) return account.location;

  const binding = probeLegacyBinding(legacyDatabasePath);
  const accountId = owner.accountId.trim();
  switch (binding.kind) {
    case 'bound':
      return binding.accountId === accountId && binding.authority === owner.authority.trim()
        ? { kind: 'legacy', databasePath: legacyDatabasePath }
        : account.location;
    case 'account-only':
      if (binding.accountId !== accountId) return account.location;
      break;
    case 'missing':
    case 'invalid':
      break;
    default:
      return binding satisfies never;
  }
  return { kind: 'legacy-recovery', databasePath: legacyDatabasePath };
}

/** Creates the account's folder. From then on, the legacy database is ignored for this account. */
export function provisionAccountProfile(owner: ProfileOwner): void {
  const { marker } = locateAccountProfile(owner);
  if (!existsSync(marker)) replacePrivateFile(marker, '{"version":1}\n');
}

export function getLegacyDatabasePath(userDataPath: string): string {
  return join(userDataPath, 'quorvanel.db');
}

/** Returns 64 hexadecimal digits that identify the account without revealing it. */
export function hashAccount(authority: string, accountId: string): string {
  if (!authority.trim()) throw new TypeError('authority must be a non-empty string');
  if (!accountId.trim()) throw new TypeError('accountId must be a non-empty string');
  return createHash('sha256')
    .update(['quorvanel-profile-v1', authority.trim(), accountId.trim()].join('\0'))
    .digest('hex');
}

function locateAccountProfile({ userDataPath, authority, accountId }: ProfileOwner) {
  if (!isAbsolute(userDataPath)) throw new TypeError('userDataPath must be a non-empty absolute path');
  const folder = join(userDataPath, 'profiles', 'v1', hashAccount(authority, accountId));
  const location: ProfileLocation = { kind: 'account', databasePath: join(folder, 'quorvanel.db') };
  return { folder, marker: join(folder, '.quorvanel-profile-v1'), location };
}

function exists(path: string, { ifUnknown }: { ifUnknown: boolean }): boolean {
  try {
    return statSync(path, { throwIfNoEntry: false }) !== undefined;
  } catch {
    return ifUnknown;
  }
}

function probeLegacyBinding(databasePath: string): ProfileBinding {
  try {
    return withDatabase(databasePath, { readonly: true }, readProfileBinding);
  } catch {
    return { kind: 'invalid' };
  }
}
