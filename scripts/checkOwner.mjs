import { accessSync, constants } from 'node:fs';
import { resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import { StartError } from './startError.mjs';

const root = resolve(fileURLToPath(new URL('..', import.meta.url)));

/** Call this before installing or building. Throws if the app belongs to another user, who has updated it. */
export function checkOwner() {
  try {
    accessSync(root, constants.W_OK);
  } catch {
    throw new StartError(`Quorvanel was updated. Its owner has to run "npm run build" in ${root} first.`);
  }
}
