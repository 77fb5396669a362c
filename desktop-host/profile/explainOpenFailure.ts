import type { ProfileBootstrapStatus } from '../../common/bridge/payloads';
import { NewerDatabaseError } from '../database/databaseService';
import { explainDiskFailure } from '../database/explainDiskFailure';
import { isDamage } from '../database/isDamage';

/**
 * A damaged table definition can still be valid SQL. All our statements are prepared on a migrated database, so a name
 * that is missing there was lost.
 */
const LOST_NAME = /^(no such (column|table|tokenizer): |table \S+ has no column named )/;

/** Returns why a profile can't be opened, if the user can do something about it. Otherwise returns `profile-error`. */
export function explainOpenFailure(error: unknown): ProfileBootstrapStatus {
  if (error instanceof NewerDatabaseError) return 'profile-too-new';
  const { code, message } = error instanceof Error ? (error as Error & { code?: unknown }) : {};
  const isNameLost = code === 'SQLITE_ERROR' && LOST_NAME.test(message ?? '');
  if (isDamage(error) || isNameLost || code === 'SQLITE_IOERR_READ') return 'profile-damaged';
  return explainDiskFailure(error) ?? 'profile-error';
}
