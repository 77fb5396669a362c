import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';

// Debian's wrapper in PATH adds flags of its own, so the real binary comes first.
const KNOWN_PLACES = ['/usr/lib/chromium/chromium'];
const NAMES = ['chromium', 'chromium-browser', 'google-chrome'];

/** The browser binary: `QUORVANEL_CHROMIUM` if set, else the installed one; undefined when there is none. */
export function findChromium() {
  if (process.env.QUORVANEL_CHROMIUM) return process.env.QUORVANEL_CHROMIUM;
  const onPath = (process.env.PATH ?? '').split(delimiter).flatMap((folder) => NAMES.map((name) => join(folder, name)));
  return [...KNOWN_PLACES, ...onPath].find((file) => existsSync(file));
}
