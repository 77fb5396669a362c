import { existsSync, readFileSync, realpathSync, statSync } from 'node:fs';
import { delimiter, join } from 'node:path';

// Debian's wrapper in PATH adds its own flags, so the real binary comes first.
const KNOWN_PLACES = ['/usr/lib/chromium/chromium'];
const NAMES = [
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
  'microsoft-edge',
  'microsoft-edge-stable',
  'brave-browser',
];

/**
 * Returns the browser's binary: `QUORVANEL_CHROMIUM` if set, otherwise the first installed Chromium, Chrome, Edge or
 * Brave. Returns undefined if there is none.
 */
export function findChromium(knownPlaces = KNOWN_PLACES) {
  if (process.env.QUORVANEL_CHROMIUM) return process.env.QUORVANEL_CHROMIUM;
  const onPath = (process.env.PATH ?? '').split(delimiter).flatMap((folder) => NAMES.map((name) => join(folder, name)));
  return [...knownPlaces, ...onPath].find((file) => existsSync(file) && !isConfined(file));
}

/**
 * Returns whether the browser is a snap, the only Chromium on some systems based on Debian. A snap can access neither
 * the app's folder nor its pipes.
 * @param {string} file
 */
function isConfined(file) {
  const program = realpathSync(file);
  if (/^\/snap\/|\/snap$/.test(program)) return true;
  return statSync(program).size < 10_000 && readFileSync(program, 'latin1').includes('/snap/');
}
