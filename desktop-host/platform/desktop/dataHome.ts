import { homedir } from 'node:os';
import { join } from 'node:path';

/** Returns the folder in which the user's programs store data, each in a folder of its own. */
export function dataHome(): string {
  return process.env.XDG_DATA_HOME || join(homedir(), '.local/share');
}
