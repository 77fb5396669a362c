import { closeSync, mkdirSync, openSync } from 'node:fs';
import { dirname } from 'node:path';
import type { Database } from 'better-sqlite3';
import { openWithLog } from '../../desktop-host/database/openWithLog';
import { createTables } from './tables';

/** Another cloud with the same data may be importing an old data file. */
const BUSY_TIMEOUT_MS = 60_000;
/** A large change leaves a large journal behind, which is then cut to this size. */
const JOURNAL_KEEP_BYTES = 8 * 1024 * 1024;

/** Opens a database and creates missing tables. Without a path, everything is stored in memory. */
export function connect(path?: string): Database {
  if (path) {
    mkdirSync(dirname(path), { recursive: true, mode: 0o700 });
    // Readable only by the user. SQLite creates its other files with the same permissions.
    closeSync(openSync(path, 'a', 0o600));
  }
  const connection = openWithLog(path ?? ':memory:', { timeout: BUSY_TIMEOUT_MS });
  try {
    // What a response has confirmed survives a power failure, too.
    connection.pragma('synchronous = FULL');
    // Overwrites deleted texts. SQLite would leave them in the file until it needs the space.
    connection.pragma('secure_delete = ON');
    connection.pragma(`journal_size_limit = ${JOURNAL_KEEP_BYTES}`);
    try {
      createTables(connection);
    } catch (error) {
      // On a full disk, the tables that are new in this version can wait. With the others, users can still read their
      // data.
      if ((error as { code?: unknown }).code !== 'SQLITE_FULL') throw error;
    }
    return connection;
  } catch (error) {
    connection.close();
    throw error;
  }
}
