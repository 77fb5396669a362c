import { statSync } from 'node:fs';
import Database from 'better-sqlite3';

/**
 * Opens a database with a write-ahead log (WAL). On a full disk there is no space for the log's index, which processes
 * share. Then this process locks the database and keeps the index in memory, so that the data can still be read.
 */
export function openWithLog(path: string, options?: Database.Options): Database.Database {
  const isNew = !statSync(path, { throwIfNoEntry: false })?.size;
  try {
    return open('NORMAL');
  } catch (error) {
    if (!(error instanceof Database.SqliteError) || error.code !== 'SQLITE_IOERR_SHMSIZE') throw error;
    return open('EXCLUSIVE');
  }

  function open(lockingMode: 'NORMAL' | 'EXCLUSIVE'): Database.Database {
    const db = new Database(path, options);
    try {
      db.pragma(`locking_mode = ${lockingMode}`); // must be set before the file is first read
      // Lets the file shrink again. Must be set before anything is stored.
      if (isNew) db.pragma('auto_vacuum = INCREMENTAL');
      db.pragma('journal_mode = WAL');
      return db;
    } catch (error) {
      db.close();
      throw error;
    }
  }
}
