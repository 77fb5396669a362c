import type { Database } from 'better-sqlite3';

/** Almost every request needs their rows, and they are small enough to be checked at each start. */
const TABLES = ['accounts', 'sessions', 'conversations'];

/**
 * Rebuilds damaged indexes. SQLite reports no error for many of them, but doesn't find the rows: sessions would seem to
 * have ended, and conversations to be missing. Closes the database if it can't be repaired in this way.
 */
export function repairIndexes(database: Database): Database {
  try {
    for (const table of TABLES) {
      if (database.pragma(`integrity_check(${table})`, { simple: true }) === 'ok') continue;
      console.error(`[local-cloud] Rebuilding the damaged indexes of ${table}`);
      database.exec(`REINDEX ${table}`);
    }
    return database;
  } catch (error) {
    database.close();
    throw error;
  }
}
