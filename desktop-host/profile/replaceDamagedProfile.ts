import type { DatabaseService } from '../database/databaseService';
import { createLocalProfileRepository, type ProfileIdentity } from '../database/localProfileRepository';
import { isProfileBindingKey } from '../database/profileBinding';
import { replaceDatabase } from '../database/replaceDatabase';
import { salvageRows } from '../database/salvageRows';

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
      salvageRows(path, db, ({ key }) => !isSyncState(key));
      db.exec("INSERT INTO messages_fts (messages_fts) VALUES ('rebuild')");
    } finally {
      service.close();
    }
  });
}

/**
 * Returns whether a setting describes how far this file and the cloud are in sync. The new file has to determine that
 * again, in both directions.
 */
function isSyncState(key: unknown): boolean {
  return typeof key === 'string' && key.startsWith('cloud') && !isProfileBindingKey(key);
}
