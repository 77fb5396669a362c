import type { ProfileBootstrapStatus } from '../../common/bridge/payloads';
import { NewerDatabaseError } from '../database/databaseService';
import { isDamage } from '../database/isDamage';

/** By the codes of SQLite and of the file system. */
const CAUSES: [RegExp, ProfileBootstrapStatus][] = [
  [/^SQLITE_IOERR_READ$/, 'profile-damaged'], // a bad place on the disk
  // On a full disk SQLite already fails to make its shared-memory file.
  [/^(SQLITE_FULL|SQLITE_IOERR_SHMSIZE|ENOSPC|EDQUOT)$/, 'profile-disk-full'],
  [/^(SQLITE_READONLY|SQLITE_CANTOPEN|EACCES$|EPERM$|EROFS$)/, 'profile-read-only'],
];

/** Names what keeps a profile closed, as far as the user can do something about it. */
export function explainOpenFailure(error: unknown): ProfileBootstrapStatus {
  if (error instanceof NewerDatabaseError) return 'profile-too-new';
  if (isDamage(error)) return 'profile-damaged';
  const code = error instanceof Error && 'code' in error ? String(error.code) : '';
  return CAUSES.find(([pattern]) => pattern.test(code))?.[1] ?? 'profile-error';
}
