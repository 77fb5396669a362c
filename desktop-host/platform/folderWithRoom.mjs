import { mkdtempSync, rmdirSync, statfsSync } from 'node:fs';
import { join } from 'node:path';

/** All parts of the app start at once, and each takes some of what is left. */
const NEEDED_BYTES = 1024 * 1024;

/** The folder itself, or one in memory when its disk is so full that no other folder can be made there. @param {string} folder */
export function folderWithRoom(folder) {
  try {
    const { bavail, bsize } = statfsSync(folder);
    if (bavail * bsize < NEEDED_BYTES) return '/dev/shm';
    rmdirSync(mkdtempSync(join(folder, 'quorvanel-room-')));
    return folder;
  } catch {
    return '/dev/shm';
  }
}
