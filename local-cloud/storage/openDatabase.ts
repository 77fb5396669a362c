import { closeSync, existsSync, fsyncSync, openSync, renameSync, rmSync } from 'node:fs';
import { dirname } from 'node:path';
import { CloudDatabase } from './cloudDatabase';
import { takeOverDataFile, takeOverFiles } from './takeOverDataFile';

const SWEEP_DELAY_MS = 60_000;

/**
 * Opens "NAME.db" with the folder "NAME.files" for a path that names it with any ending. When there is none yet, but a
 * "NAME.json" as earlier versions wrote it, its content is taken over, and that file stays as it is.
 */
export function openDatabase(path?: string): CloudDatabase {
  if (!path) return new CloudDatabase();
  const name = path.replace(/\.(json|db)$/, '');
  const file = `${name}.db`;
  const folder = `${name}.files`;
  if (!existsSync(file) && existsSync(`${name}.json`)) takeOver(`${name}.json`, file, folder);

  const database = new CloudDatabase(file, folder);
  const isNamed = (id: string) => database.first('SELECT 1 FROM files WHERE id = ?', id) !== undefined;
  // The start is busy enough.
  const timer = setTimeout(() => database.contents.sweep(isNamed), SWEEP_DELAY_MS).unref();
  database.beforeClose(() => clearTimeout(timer));
  return database;
}

/** The database gets its name when it is whole: whoever is killed meanwhile begins again at the next start. */
function takeOver(oldFile: string, file: string, folder: string): void {
  const unfinished = `${file}.new`;
  for (const ending of ['', '-wal', '-shm']) rmSync(unfinished + ending, { force: true });
  takeOverFiles(`${oldFile}.files`, folder);
  const database = new CloudDatabase(unfinished, folder);
  try {
    takeOverDataFile(oldFile, database);
  } finally {
    database.close();
  }
  renameSync(unfinished, file);
  const parent = openSync(dirname(file), 'r');
  fsyncSync(parent);
  closeSync(parent);
}

/** Whether the disk refused something, because it is full for example. */
export function isStorageFailure(error: unknown): error is Error {
  return error instanceof Error && ('syscall' in error || error.name === 'SqliteError');
}
