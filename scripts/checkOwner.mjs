import { accessSync, constants, statSync } from 'node:fs';
import { resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import { notWritableError, StartError } from './startError.mjs';

const root = resolve(fileURLToPath(new URL('..', import.meta.url)));

/**
 * Call this before installing or building. Throws if the folder isn't writable, usually because the app belongs to
 * another user, who has updated it.
 */
export function checkOwner() {
  try {
    accessSync(root, constants.W_OK);
  } catch {
    if (statSync(root).uid === process.getuid?.()) throw notWritableError(root);
    throw new StartError(`Quorvanel was updated. Its owner has to run "npm run build" in ${root} first.`);
  }
}
