import { mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

// The attempts are recorded on the disk, because they must stop an app that keeps relaunching itself.

/** Returns false if this attempt was already recorded and hasn't been cleared since. */
export function recordRelaunchAttempt(userDataPath: string, guardKey: string): boolean {
  if (!/^[0-9a-f]{64}$/.test(guardKey)) throw new Error('Invalid profile relaunch state key');
  const folder = getFolder(userDataPath);
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  try {
    writeFileSync(join(folder, guardKey), 'attempted\n', { flag: 'wx', mode: 0o600 });
    return true;
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'EEXIST') return false;
    throw error;
  }
}

export function clearRelaunchAttempts(userDataPath: string): void {
  rmSync(getFolder(userDataPath), { recursive: true, force: true });
}

function getFolder(userDataPath: string): string {
  return join(userDataPath, 'profile-relaunch-attempts-v1');
}
