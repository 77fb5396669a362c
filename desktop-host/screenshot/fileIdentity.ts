import { lstatSync, rmSync, type Stats } from 'node:fs';
import { dirname, resolve } from 'node:path';

/** Distinguishes a file from another one that has replaced it. */
export interface FileIdentity {
  readonly device: number;
  readonly inode: number;
  readonly birthtimeMs: number;
}

export const PRIVATE_DIRECTORY_MODE = 0o700;
export const PRIVATE_FILE_MODE = 0o600;

export function identityOf({ dev, ino, birthtimeMs }: Stats): FileIdentity {
  return { device: dev, inode: ino, birthtimeMs };
}

/**
 * Returns whether both are the same file. Some file systems have no inode numbers (always 0), so the creation times
 * decide.
 */
export function isSameFile(a: FileIdentity, b: FileIdentity): boolean {
  if (a.device !== b.device) return false;
  return a.inode !== 0 || b.inode !== 0 ? a.inode === b.inode : a.birthtimeMs === b.birthtimeMs;
}

/** Always returns true on Windows, which has no such modes. */
export function hasMode(status: Stats, mode: number): boolean {
  return process.platform === 'win32' || (status.mode & 0o777) === mode;
}

/** Removes the file, unless another file or a link has replaced it. */
export function removeIfSame(path: string, identity: FileIdentity): void {
  try {
    const status = lstatSync(path);
    if (status.isFile() && isSameFile(identityOf(status), identity)) rmSync(path);
  } catch {
    // The file is already deleted.
  }
}

export function isDirectChild(path: string, directory: string): boolean {
  return dirname(resolve(path)) === resolve(directory);
}
