import type { DatabaseService } from '../database/databaseService';
import { createLocalProfileRepository, type ProfileIdentity } from '../database/localProfileRepository';
import { isProfileBindingKey } from '../database/profileBinding';
import { replaceDatabase } from '../database/replaceDatabase';
import { salvageRows } from '../database/salvageRows';

/** Settings with this prefix record that everything on this device was once queued for the cloud. */
const UPLOAD_RECORD = 'cloudBackfillDone';

/**
 * Replaces the account's damaged database with a new one that contains all readable rows, and keeps the old one. The
 * rest comes from the cloud.
 */
export function replaceDamagedProfile(service: DatabaseService, path: string, identity: ProfileIdentity): void {
  service.close();
  replaceDatabase(path, (newPath) => {
    service.initialize(newPath);
    try {
      const db = service.getDb();
      // Bound while the file is empty. A file with data but no account could no longer be bound.
      createLocalProfileRepository(db).authorizeProfile(identity, { allowAuthorityBackfill: false });
      const incompleteTables = salvageRows(path, db, ({ key }) => !isSyncState(key));
      // Without a record of the upload, the sync sends everything again. That would undo what other devices have
      // changed since, so it may only happen if unsent changes were lost.
      if (incompleteTables.includes('sync_log')) {
        db.exec(`DELETE FROM app_settings WHERE key GLOB '${UPLOAD_RECORD}*'`);
      }
      db.exec("INSERT INTO messages_fts (messages_fts) VALUES ('rebuild')");
    } finally {
      service.close();
    }
  });
}

/** Returns whether a setting describes what this file has of the cloud. The new file has to determine that again. */
function isSyncState(key: unknown): boolean {
  if (typeof key !== 'string' || key.startsWith(UPLOAD_RECORD)) return false;
  return key.startsWith('cloud') && !isProfileBindingKey(key);
}
