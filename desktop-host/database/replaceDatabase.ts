import { existsSync, renameSync, rmSync } from 'node:fs';

/**
 * The suffixes of the files that SQLite uses for one database. After a clean exit only the last one exists, unless the
 * disk was too full to move the log's content into it.
 */
const SUFFIXES = ['-wal', '-shm', ''];

/**
 * Replaces a damaged database with a new one, and keeps the old one beside it under another name. No process may have
 * it open. If this process is killed or the disk is full before the new one is complete, the old one stays.
 * @param make writes the new one and closes it, even if it fails.
 */
export function replaceDatabase(path: string, make: (newPath: string) => void): void {
  const newPath = `${path}.new`;
  removeDatabase(newPath);
  removeDatabase(completePath(path));
  try {
    make(newPath);
  } catch (error) {
    removeDatabase(newPath);
    throw error;
  }
  moveDatabase(newPath, completePath(path));
  finishReplacement(path);
}

/** Call this before opening a database: the app may have been killed while it was being replaced. */
export function finishReplacement(path: string): void {
  if (!existsSync(completePath(path))) return;
  if (existsSync(path)) moveDatabase(path, `${path}.damaged-${Date.now()}`);
  moveDatabase(completePath(path), path);
}

const completePath = (path: string) => `${path}.complete`;

function removeDatabase(path: string): void {
  for (const suffix of SUFFIXES) rmSync(path + suffix, { force: true });
}

/** The database itself is moved last, so that its name shows whether all files were moved. */
function moveDatabase(from: string, to: string): void {
  for (const suffix of SUFFIXES) if (existsSync(from + suffix)) renameSync(from + suffix, to + suffix);
}
