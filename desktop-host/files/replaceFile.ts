import { randomUUID } from 'node:crypto';
import { realpath, rename, rm, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';

/** Writes a file where the user wants it, through a temporary file. On a full disk, the existing file is kept. */
export async function replaceFile(path: string, content: Uint8Array): Promise<void> {
  // Keeps a symbolic link, and replaces the file that it points to.
  const target = await realpath(path).catch(() => path);
  const temporary = join(dirname(target), `.${randomUUID()}.tmp`);
  try {
    await writeFile(temporary, content, { flush: true });
    await rename(temporary, target);
  } catch (error) {
    await rm(temporary, { force: true });
    throw error;
  }
}
