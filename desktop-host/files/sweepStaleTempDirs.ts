import { lstatSync, readdirSync, realpathSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

const STALE_TEMP_DIR_AGE_MS = 24 * 60 * 60 * 1000;
const STALE_SWEEP_MAX_REMOVALS = 128;
const STALE_SWEEP_MAX_ENTRIES = 512;

const TEMP_DIRECTORY_NAME =
  /^quorvanel-(clipboard|preview|stage)-[\da-f]{8}-[\da-f]{4}-[1-8][\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/i;

/** Removes temporary folders that a crashed app has left behind, once they are a day old. */
export function sweepStaleTempDirs(temporaryFolder = tmpdir(), now = Date.now()): void {
  let removals = 0;
  for (const name of listTempDirectories(temporaryFolder).slice(0, STALE_SWEEP_MAX_ENTRIES)) {
    if (removals === STALE_SWEEP_MAX_REMOVALS) return;
    const directory = join(temporaryFolder, name);
    try {
      if (!isStale(directory, now)) continue;
      rmSync(directory, { recursive: true });
      removals += 1;
    } catch {
      // The folder may already be deleted, or belong to another user.
    }
  }
}

function listTempDirectories(temporaryFolder: string): string[] {
  try {
    return readdirSync(realpathSync(temporaryFolder)).filter((name) => TEMP_DIRECTORY_NAME.test(name));
  } catch {
    return [];
  }
}

/**
 * Returns whether a folder is old enough and belongs to the user. Others can create a folder with the same name, or a
 * link to one that must be kept.
 */
function isStale(directory: string, now: number): boolean {
  const status = lstatSync(directory);
  const isOwn = process.getuid === undefined || status.uid === process.getuid();
  const changedAt = Math.max(status.mtimeMs, status.ctimeMs);
  return status.isDirectory() && isOwn && changedAt >= 0 && now - changedAt >= STALE_TEMP_DIR_AGE_MS;
}
