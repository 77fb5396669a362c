// The host's process. It boots while start.mjs gets everything ready, and then runs what was built.
import { readFileSync } from 'node:fs';
// Not part of the build, so they can be loaded meanwhile.
import 'better-sqlite3';
import 'x11';

const settings = readFileSync(0, 'utf8'); // waits for start.mjs; empty when that has ended instead
if (settings) {
  Object.assign(process.env, JSON.parse(settings));
  await import(new URL('../build/host/main.js', import.meta.url).href);
}
