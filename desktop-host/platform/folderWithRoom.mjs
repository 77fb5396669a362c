import { mkdtempSync, rmdirSync } from 'node:fs';
import { join } from 'node:path';

/** The folder itself, or one in memory when its disk is so full that no other folder can be made there. @param {string} folder */
export function folderWithRoom(folder) {
  try {
    rmdirSync(mkdtempSync(join(folder, 'quorvanel-room-')));
    return folder;
  } catch {
    return '/dev/shm';
  }
}
