/*
 * Creates, fills, checks and removes files in the private screenshot folder. Each operation first
 * checks that the folder is still current, and a `ScreenshotTempFile` records which file was found
 * at the path. `createScreenshotTempFile` makes the file, often empty, and
 * `writeScreenshotTempFile` fills it later and returns a new record. Reading and removing should
 * be preceded by `isScreenshotTempFileCurrent`, which compares the record with the disk.
 */
import { randomUUID } from 'node:crypto';
import {
  chmodSync,
  closeSync,
  constants,
  fstatSync,
  fsyncSync,
  ftruncateSync,
  lstatSync,
  openSync,
  realpathSync,
  rmSync,
  type Stats,
  writeFileSync,
} from 'node:fs';
import { join, resolve } from 'node:path';
import { createPrivateScreenshotFile } from './createPrivateScreenshotFile';
import {
  type FileIdentity,
  hasMode,
  identityOf,
  isDirectChild,
  isSameFile,
  PRIVATE_FILE_MODE,
  removeIfSame,
} from './fileIdentity';
import { isScreenshotRuntimeCurrent, type ScreenshotRuntime } from './screenshotRuntime';

/** A file in the private folder, as it was when it was last checked. */
export interface ScreenshotTempFile extends FileIdentity {
  readonly path: string;
  /** With all links resolved. */
  readonly canonicalPath: string;
}

export function createScreenshotTempFile(
  runtime: ScreenshotRuntime,
  extension: string,
  content: string | Uint8Array = '',
): ScreenshotTempFile {
  const ending = extension.trim().toLowerCase();
  // ' PNG ' becomes 'png', but '.png' is refused. The pattern also keeps path separators out of
  // the file name.
  if (!/^[a-z0-9]{1,10}$/.test(ending)) throw new TypeError('Screenshot temporary file extension is invalid');
  assertCurrent(runtime);
  const path = join(runtime.path, `${randomUUID()}.${ending}`);
  const identity = identityOf(createPrivateScreenshotFile(path, content));
  try {
    // Empty content is allowed here, because a file can be created before its screenshot exists.
    return validateScreenshotTempFile(runtime, path, false);
  } catch (error) {
    // Removes the file only if the folder is still current and the path still leads to the file
    // created above.
    if (isScreenshotRuntimeCurrent(runtime)) removeIfSame(path, identity);
    throw error;
  }
}

/** Accepts the file that is at the path now, even if another program has replaced the original one. */
export function validateScreenshotTempFile(
  runtime: ScreenshotRuntime,
  path: string,
  mustHaveContent = true,
): ScreenshotTempFile {
  assertCurrent(runtime);
  if (!isDirectChild(path, runtime.path)) throw new Error('Screenshot temporary file escaped its runtime root');
  // `lstatSync` describes a link itself, so a link fails the next check even if it leads to a
  // regular file.
  const found = lstatSync(path);
  if (!found.isFile()) throw new Error('Screenshot temporary path is not a regular file');
  if (mustHaveContent && found.size === 0) throw new Error('Screenshot capture produced an empty file');

  chmodSync(path, PRIVATE_FILE_MODE);
  // Read again, because `chmodSync` works on a path and the file there could have been exchanged
  // since the first look. Both identities must match.
  const status = lstatSync(path);
  if (!isPrivateFile(status, identityOf(found))) throw new Error('Screenshot temporary file changed during validation');
  const canonicalPath = realpathSync(path);
  if (!isDirectChild(canonicalPath, runtime.canonicalPath)) {
    throw new Error('Screenshot temporary file resolved outside its runtime root');
  }
  return Object.freeze({ path: resolve(path), canonicalPath, ...identityOf(status) });
}

export function isScreenshotTempFileCurrent(runtime: ScreenshotRuntime, file: ScreenshotTempFile): boolean {
  try {
    return (
      isScreenshotRuntimeCurrent(runtime) &&
      isDirectChild(file.path, runtime.path) &&
      isPrivateFile(lstatSync(file.path), file) &&
      realpathSync(file.path) === file.canonicalPath &&
      isDirectChild(file.canonicalPath, runtime.canonicalPath)
    );
  } catch {
    return false; // the file was deleted
  }
}

export function writeScreenshotTempFile(
  runtime: ScreenshotRuntime,
  file: ScreenshotTempFile,
  bytes: Uint8Array,
): ScreenshotTempFile {
  if (!isScreenshotTempFileCurrent(runtime, file)) throw new Error('Screenshot temporary file is no longer current');
  // Refuses to open a link at the path. Windows doesn't define this flag, so 0 takes its place
  // there.
  const opened = openSync(file.path, constants.O_WRONLY | (constants.O_NOFOLLOW ?? 0));
  try {
    // Asks the open descriptor, not the path. The file that is checked is therefore the one that
    // is written, even if the path changes in between.
    const status = fstatSync(opened);
    if (!status.isFile() || !isSameFile(identityOf(status), file)) {
      throw new Error('Screenshot temporary file changed before write');
    }
    // Not truncated earlier, because only now it is certain that this is the right file.
    ftruncateSync(opened);
    writeFileSync(opened, bytes);
    fsyncSync(opened);
  } finally {
    closeSync(opened);
  }
  // Throws if `bytes` was empty, since content is required by default.
  return validateScreenshotTempFile(runtime, file.path);
}

/** Returns whether the file was removed. */
export function removeScreenshotTempFile(runtime: ScreenshotRuntime, file: ScreenshotTempFile): boolean {
  // A second call for the same file returns false, because the file is gone by then.
  if (!isScreenshotTempFileCurrent(runtime, file)) return false;
  try {
    rmSync(file.path);
    return true;
  } catch {
    return false;
  }
}

function assertCurrent(runtime: ScreenshotRuntime): void {
  if (!isScreenshotRuntimeCurrent(runtime)) throw new Error('Screenshot runtime directory is no longer current');
}

/**
 * The mode counts too: a file whose permissions have changed is no longer accepted, even if it is
 * the same file.
 */
function isPrivateFile(status: Stats, identity: FileIdentity): boolean {
  return status.isFile() && isSameFile(identityOf(status), identity) && hasMode(status, PRIVATE_FILE_MODE);
}
