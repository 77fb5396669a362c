/*
 * Creates a file at an unused path and, before returning its status, confirms that the path still
 * leads to the file it wrote.
 */
import { closeSync, fchmodSync, fstatSync, fsyncSync, lstatSync, openSync, type Stats, writeFileSync } from 'node:fs';
import { type FileIdentity, hasMode, identityOf, isSameFile, PRIVATE_FILE_MODE, removeIfSame } from './fileIdentity';

/** Writes a new file that only the user can read. Throws if something already exists at the path. */
export function createPrivateScreenshotFile(path: string, content: string | Uint8Array): Stats {
  const file = openSync(path, 'wx', PRIVATE_FILE_MODE);
  let identity: FileIdentity | undefined;
  try {
    try {
      const created = fstatSync(file);
      identity = identityOf(created);
      if (!created.isFile()) throw new Error('Screenshot temporary path is not a regular file');
      // The mode given to `openSync` is reduced by the process's umask. This sets exactly the mode
      // that is checked below.
      if (process.platform !== 'win32') fchmodSync(file, PRIVATE_FILE_MODE);
      writeFileSync(file, content);
      fsyncSync(file);
      if (!isSameFile(identityOf(fstatSync(file)), identity)) {
        throw new Error('Screenshot temporary file changed during creation');
      }
    } finally {
      closeSync(file);
    }
    // `lstatSync` doesn't follow links, so a link that has taken the file's place fails the check.
    const status = lstatSync(path);
    if (!status.isFile() || !isSameFile(identityOf(status), identity) || !hasMode(status, PRIVATE_FILE_MODE)) {
      throw new Error('Screenshot temporary file is not a private regular file');
    }
    return status;
  } catch (error) {
    // Only the file created here is removed, not one that has replaced it.
    if (identity) removeIfSame(path, identity);
    throw error;
  }
}
