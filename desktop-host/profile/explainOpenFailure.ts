import type { ProfileBootstrapStatus } from '../../common/bridge/payloads';
import { NewerDatabaseError } from '../database/databaseService';
import { explainDiskFailure } from '../database/explainDiskFailure';
import { isDamage } from '../database/isDamage';

/** Returns why a profile can't be opened, if the user can do something about it. Otherwise returns `profile-error`. */
export function explainOpenFailure(error: unknown): ProfileBootstrapStatus {
  if (error instanceof NewerDatabaseError) return 'profile-too-new';
  const isBadSector = error instanceof Error && 'code' in error && error.code === 'SQLITE_IOERR_READ';
  if (isDamage(error) || isBadSector) return 'profile-damaged';
  return explainDiskFailure(error) ?? 'profile-error';
}
