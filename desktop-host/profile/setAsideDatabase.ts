import { existsSync, renameSync } from 'node:fs';

/** Renames a database together with the files that SQLite keeps beside it, which a new one must not find there. */
export function setAsideDatabase(databasePath: string): void {
  const newPath = `${databasePath}.damaged-${Date.now()}`;
  for (const suffix of ['-wal', '-shm', '']) {
    if (existsSync(databasePath + suffix)) renameSync(databasePath + suffix, newPath + suffix);
  }
}
