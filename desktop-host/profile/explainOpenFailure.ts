import type { ProfileBootstrapStatus } from '../../common/bridge/payloads';
import { NewerDatabaseError } from '../database/databaseService';
import { isDamage } from '../database/isDamage';

/** By the error codes of SQLite and of the file system. */
const CAUSES: [RegExp, ProfileBootstrapStatus][] = [
  [/^SQLITE_IOERR_READ$/, 'profile-damaged'], // a bad sector on the disk
  // On a full disk, SQLite already fails to create its shared-memory file.
  [/^(SQLITE_FULL|SQLITE_IOERR_SHMSIZE|ENOSPC|EDQUOT)$/, 'profile-disk-full'],
  [/^(SQLITE_READONLY|SQLITE_CANTOPEN|EACCES$|EPERM$|EROFS$)/, 'profile-read-only'],
];

/** Returns why a profile can't be opened, if the user can do something about it. Otherwise returns `profile-error`. */
export function explainOpenFailure(error: unknown): ProfileBootstrapStatus {
  if (error instanceof NewerDatabaseError) return 'profile-too-new';
  if (isDamage(error)) return 'profile-damaged';
  const code = error instanceof Error && 'code' in error ? String(error.code) : '';
  return CAUSES.find(([pattern]) => pattern.test(code))?.[1] ?? 'profile-error';
}
