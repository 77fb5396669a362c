import { randomUUID } from 'node:crypto';
import { mkdirSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';

/**
 * Atomic write of a file that only the user can read: after a crash, it has either the old content or the new.
 * @param temporary pass a fixed path to let the next write remove the leftovers of a crash.
 */
export function replacePrivateFile(
  path: string,
  content: string | Uint8Array,
  temporary = `${path}.${process.pid}.${randomUUID()}.tmp`,
): void {
  mkdirSync(dirname(path), { recursive: true, mode: 0o700 });
  rmSync(temporary, { force: true });
  try {
    writeFileSync(temporary, content, { flag: 'wx', mode: 0o600, flush: true });
    renameSync(temporary, path);
  } catch (error) {
    rmSync(temporary, { force: true });
    throw error;
  }
}
