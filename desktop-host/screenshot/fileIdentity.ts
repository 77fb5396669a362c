import { lstatSync, rmSync, type Stats } from 'node:fs';
import { dirname, resolve } from 'node:path';

/** Tells a file from another one that was put in its place. */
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

/** Some file systems number their files with 0 only. */
export function isSameFile(a: FileIdentity, b: FileIdentity): boolean {
  if (a.device !== b.device) return false;
  return a.inode !== 0 || b.inode !== 0 ? a.inode === b.inode : a.birthtimeMs === b.birthtimeMs;
}

/** Windows has no such modes. */
export function hasMode(status: Stats, mode: number): boolean {
  return process.platform === 'win32' || (status.mode & 0o777) === mode;
}

/** Removes the file unless another one, or somebody's link, has taken its place. */
export function removeIfSame(path: string, identity: FileIdentity): void {
  try {
    const status = lstatSync(path);
    if (status.isFile() && isSameFile(identityOf(status), identity)) rmSync(path);
  } catch {
    // It has gone already.
  }
}

export function isDirectChild(path: string, directory: string): boolean {
  return dirname(resolve(path)) === resolve(directory);
}
