import { randomUUID } from 'node:crypto';
import { mkdirSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';

/**
 * Writes a file that only the user can read. After a crash it holds either the old content or the new one.
 *
 * @param temporary with a fixed name, the next write also removes what a crash has left of this one.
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
