import { existsSync, readFileSync, realpathSync, statSync } from 'node:fs';
import { delimiter, join } from 'node:path';

// Debian's wrapper in PATH adds flags of its own, so the real binary comes first.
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
 * The browser binary: `QUORVANEL_CHROMIUM` if set, else the first of its family that is installed; undefined when there is
 * none.
 */
export function findChromium(knownPlaces = KNOWN_PLACES) {
  if (process.env.QUORVANEL_CHROMIUM) return process.env.QUORVANEL_CHROMIUM;
  const onPath = (process.env.PATH ?? '').split(delimiter).flatMap((folder) => NAMES.map((name) => join(folder, name)));
  return [...knownPlaces, ...onPath].find((file) => existsSync(file) && !isConfined(file));
}

/**
 * Some relatives of Debian have Chromium only as a snap, which sees neither the app's folder nor its pipes.
 * @param {string} file
 */
function isConfined(file) {
  const program = realpathSync(file);
  if (/^\/snap\/|\/snap$/.test(program)) return true;
  return statSync(program).size < 10_000 && readFileSync(program, 'latin1').includes('/snap/');
}
