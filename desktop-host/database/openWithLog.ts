import Database from 'better-sqlite3';

/**
 * Opens a database with a write-ahead log. A full disk has no room for the index of the log, which other processes would share.
 * Then this process has the database for itself, with the index in memory: what is there can still be read.
 */
export function openWithLog(path: string, options?: Database.Options): Database.Database {
  try {
    return open('NORMAL');
  } catch (error) {
    if (!(error instanceof Database.SqliteError) || error.code !== 'SQLITE_IOERR_SHMSIZE') throw error;
    return open('EXCLUSIVE');
  }

  function open(lockingMode: 'NORMAL' | 'EXCLUSIVE'): Database.Database {
    const db = new Database(path, options);
    try {
      db.pragma(`locking_mode = ${lockingMode}`); // only before the first look at the file
      db.pragma('journal_mode = WAL');
      return db;
    } catch (error) {
      db.close();
      throw error;
    }
  }
}
