import { closeSync, mkdirSync, openSync } from 'node:fs';
import { dirname } from 'node:path';
import type { Database } from 'better-sqlite3';
import { openWithLog } from '../../desktop-host/database/openWithLog';
import { createTables } from './tables';

/** Another cloud on the same data may be taking over an old data file. */
const BUSY_TIMEOUT_MS = 60_000;
/** A large change leaves a long journal behind. */
const JOURNAL_KEEP_BYTES = 8 * 1024 * 1024;

/** Opens a database that has all tables. Without a path, everything stays in memory. */
export function connect(path?: string): Database {
  if (path) {
    mkdirSync(dirname(path), { recursive: true, mode: 0o700 });
    // Only for the user. SQLite gives the files beside it the same rights.
    closeSync(openSync(path, 'a', 0o600));
  }
  const connection = openWithLog(path ?? ':memory:', { timeout: BUSY_TIMEOUT_MS });
  try {
    // What an answer has confirmed survives a power cut, too.
    connection.pragma('synchronous = FULL');
    connection.pragma(`journal_size_limit = ${JOURNAL_KEEP_BYTES}`);
    try {
      createTables(connection);
    } catch (error) {
      // Those that are new in this version can wait. With the others, people can still read what they have.
      if ((error as { code?: unknown }).code !== 'SQLITE_FULL') throw error;
    }
    return connection;
  } catch (error) {
    connection.close();
    throw error;
  }
}
