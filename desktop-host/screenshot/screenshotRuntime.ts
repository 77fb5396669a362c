/*
 * Creates, checks and removes the private folder that holds screen captures.
 * `createScreenshotRuntime` records the identity of the folder and of a marker file with a random
 * token inside it. `isScreenshotRuntimeCurrent` compares that frozen record with the disk, and
 * `removeScreenshotRuntime` deletes nothing unless this check passes. No state is kept here, so
 * callers have to hold on to the record.
 */
import { randomUUID } from 'node:crypto';
import { chmodSync, lstatSync, mkdtempSync, readFileSync, realpathSync, rmSync } from 'node:fs';
import { isAbsolute, join } from 'node:path';
import { createPrivateScreenshotFile } from './createPrivateScreenshotFile';
import {
  type FileIdentity,
  hasMode,
  identityOf,
  isDirectChild,
  isSameFile,
  PRIVATE_DIRECTORY_MODE,
  PRIVATE_FILE_MODE,
} from './fileIdentity';

const SCREENSHOT_DIR_PREFIX = 'quorvanel-screenshot-';

/** The private folder for screen captures, with everything needed to check later that it hasn't been replaced. */
export interface ScreenshotRuntime extends FileIdentity {
  readonly path: string;
  /** With all links resolved. */
  readonly canonicalPath: string;
  readonly ownershipMarkerPath: string;
  readonly ownershipMarkerCanonicalPath: string;
  /** The content of the marker file. */
  readonly ownershipMarkerToken: string;
  /**
   * The identity of the marker needs its own names, because the inherited `FileIdentity` fields
   * describe the folder.
   */
  readonly ownershipMarkerDevice: number;
  readonly ownershipMarkerInode: number;
  readonly ownershipMarkerBirthtimeMs: number;
}

export function createScreenshotRuntime(temporaryFolder: string): ScreenshotRuntime {
  if (!temporaryFolder.trim() || !isAbsolute(temporaryFolder)) {
    throw new TypeError('Screenshot temporary root must be an absolute path');
  }
  // Links are resolved first, because the canonical path of the new folder is compared with this
  // root below. On macOS, for example, the temporary folder is reached through a link.
  const root = realpathSync(temporaryFolder);
  // `mkdtempSync` appends random characters, so process 4711 gets a name such as
  // `quorvanel-screenshot-4711-Ab3dE9`.
  const path = mkdtempSync(join(root, `${SCREENSHOT_DIR_PREFIX}${process.pid}-`));
  const created = lstatSync(path);
  if (!created.isDirectory()) throw new Error('Screenshot runtime root is not a directory');
  // Taken before the `try`, so that the cleanup can tell this folder from another one at the same
  // path.
  const identity = identityOf(created);
  try {
    chmodSync(path, PRIVATE_DIRECTORY_MODE);
    if (!isPrivateDirectory(path, identity)) throw new Error('Screenshot runtime root is not a private directory');
    const canonicalPath = realpathSync(path);
    if (!isDirectChild(canonicalPath, root)) {
      throw new Error('Screenshot runtime root escaped the temporary directory');
    }

    // The name and the content of the marker use separate random values, so the name doesn't
    // reveal the token.
    const ownershipMarkerToken = randomUUID();
    const ownershipMarkerPath = join(path, `.owner-${randomUUID()}`);
    const marker = identityOf(createPrivateScreenshotFile(ownershipMarkerPath, `${ownershipMarkerToken}\n`));
    const ownershipMarkerCanonicalPath = realpathSync(ownershipMarkerPath);
    if (!isDirectChild(ownershipMarkerCanonicalPath, canonicalPath)) {
      throw new Error('Screenshot ownership marker escaped its runtime root');
    }
    return Object.freeze({
      path,
      canonicalPath,
      ...identity,
      ownershipMarkerPath,
      ownershipMarkerCanonicalPath,
      ownershipMarkerToken,
      ownershipMarkerDevice: marker.device,
      ownershipMarkerInode: marker.inode,
      ownershipMarkerBirthtimeMs: marker.birthtimeMs,
    });
  } catch (error) {
    // Deletes the folder only if it is still the one created above. The mode isn't compared, since
    // setting it may be the step that failed.
    if (isDirectory(path, identity)) rmSync(path, { recursive: true, force: true });
    throw error;
  }
}

/**
 * Returns false as soon as another program has changed the folder or its marker. The app must then neither use nor
 * remove the content.
 */
export function isScreenshotRuntimeCurrent(runtime: ScreenshotRuntime): boolean {
  try {
    const marker = lstatSync(runtime.ownershipMarkerPath);
    const markerIdentity: FileIdentity = {
      device: runtime.ownershipMarkerDevice,
      inode: runtime.ownershipMarkerInode,
      birthtimeMs: runtime.ownershipMarkerBirthtimeMs,
    };
    // The identities reveal a folder or marker that was replaced, and the resolved paths reveal a
    // link higher up in the path. The token is compared too, because overwriting a file in place
    // keeps its inode.
    return (
      isPrivateDirectory(runtime.path, runtime) &&
      realpathSync(runtime.path) === runtime.canonicalPath &&
      marker.isFile() &&
      isSameFile(identityOf(marker), markerIdentity) &&
      hasMode(marker, PRIVATE_FILE_MODE) &&
      realpathSync(runtime.ownershipMarkerPath) === runtime.ownershipMarkerCanonicalPath &&
      isDirectChild(runtime.ownershipMarkerCanonicalPath, runtime.canonicalPath) &&
      readFileSync(runtime.ownershipMarkerPath, 'utf8') === `${runtime.ownershipMarkerToken}\n`
    );
  } catch {
    return false; // a part of it was deleted
  }
}

/** Returns whether the folder was removed. */
export function removeScreenshotRuntime(runtime: ScreenshotRuntime): boolean {
  if (!isScreenshotRuntimeCurrent(runtime)) return false;
  try {
    // Removes the files that are still inside as well. Without `force`, a folder that has just
    // disappeared raises an error and gives false.
    rmSync(runtime.path, { recursive: true });
    return true;
  } catch {
    return false;
  }
}

function isPrivateDirectory(path: string, identity: FileIdentity): boolean {
  return isDirectory(path, identity) && hasMode(lstatSync(path), PRIVATE_DIRECTORY_MODE);
}

/**
 * `lstatSync` doesn't follow links, so a link to a directory gives false. A missing path throws,
 * which `isScreenshotRuntimeCurrent` turns into false.
 */
function isDirectory(path: string, identity: FileIdentity): boolean {
  const status = lstatSync(path);
  return status.isDirectory() && isSameFile(identityOf(status), identity);
}
