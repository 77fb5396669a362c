import type { DatabaseService } from '../database/databaseService';
import { createLocalProfileRepository, type ProfileIdentity } from '../database/localProfileRepository';
import { isProfileBindingKey } from '../database/profileBinding';
import { replaceDatabase } from '../database/replaceDatabase';
import { salvageRows } from '../database/salvageRows';

/** Sets the account's database aside, and begins a new one with all that can still be read of it. The rest is in the cloud. */
export function replaceDamagedProfile(service: DatabaseService, path: string, identity: ProfileIdentity): void {
  service.close();
  replaceDatabase(path, (newPath) => {
    service.initialize(newPath);
    try {
      const db = service.getDb();
      // As long as the file is empty: later it would belong to nobody.
      createLocalProfileRepository(db).authorizeProfile(identity, { allowAuthorityBackfill: false });
      salvageRows(path, db, ({ key }) => !isSyncState(key));
      db.exec("INSERT INTO messages_fts (messages_fts) VALUES ('rebuild')");
    } finally {
      service.close();
    }
  });
}

/** How far this file and the cloud agree. That has to be found out anew, in both directions. */
function isSyncState(key: unknown): boolean {
  return typeof key === 'string' && key.startsWith('cloud') && !isProfileBindingKey(key);
}
