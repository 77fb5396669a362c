import { existsSync, renameSync, rmSync } from 'node:fs';

/**
 * The files that SQLite keeps for one database. The first two are missing when it was closed in order, unless the disk had no room
 * to bring their content into the last one.
 */
const SUFFIXES = ['-wal', '-shm', ''];

/**
 * Puts a new database in the place of a damaged one, which stays beside it under another name. Nobody may have it open.
 * Whoever is killed before the new one is complete still has the old one, and so has whoever lacks the room for two.
 *
 * @param make writes the new one, and closes it, also when it fails.
 */
export function replaceDatabase(path: string, make: (newPath: string) => void): void {
  const newPath = `${path}.new`;
  const removeNew = () => {
    for (const suffix of SUFFIXES) rmSync(newPath + suffix, { force: true });
  };
  removeNew();
  try {
    make(newPath);
  } catch (error) {
    removeNew();
    throw error;
  }
  moveDatabase(path, `${path}.damaged-${Date.now()}`);
  moveDatabase(newPath, path);
}

function moveDatabase(from: string, to: string): void {
  for (const suffix of SUFFIXES) if (existsSync(from + suffix)) renameSync(from + suffix, to + suffix);
}
