// Measures the time from `npm start` to the first paint of the main window and to a text field that accepts input, next
// to a bare app window of the browser. The user is already signed in, as on most days.
// Run it on a desktop, with everything built: node bench/start.mjs [OTHER CHECKOUT TO COMPARE WITH …]
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { appWindow, bareWindow, signUp, start } from './app.mjs';

const ROUNDS = 7;
const folder = mkdtempSync(join(tmpdir(), 'quorvanel-bench-'));

/** @type {Record<string, import('./app.mjs').Subject>} */
const subjects = { 'bare app window': bareWindow(folder) };
for (const [index, checkout] of ['.', ...process.argv.slice(2)].entries()) {
  const userDataFolder = join(folder, `app${index}`);
  await signUp(appWindow(userDataFolder, { checkout }));
  subjects[`npm start in ${checkout}`] = appWindow(userDataFolder, { checkout, isWithNpm: true });
  subjects[`without npm in ${checkout}`] = appWindow(userDataFolder, { checkout });
}

/** @type {Record<string, { paint: number[], field: number[] }>} */
const times = {};
// Takes turns, so that other programs slow all of them down equally.
for (let round = 0; round < ROUNDS; round += 1) {
  for (const [name, subject] of Object.entries(subjects)) {
    const { paint, field } = await measureStart(subject);
    times[name] ??= { paint: [], field: [] };
    times[name].paint.push(paint);
    if (field) times[name].field.push(field);
  }
}
for (const [name, { paint, field }] of Object.entries(times)) {
  const more = field.length > 0 ? `, field after ${describe(field)}` : '';
  console.log(`${name}: first paint after ${describe(paint)}${more}`);
}
rmSync(folder, { recursive: true, force: true });

/** @param {number[]} durations */
function describe(durations) {
  const sorted = durations.toSorted((a, b) => a - b);
  return `${sorted[Math.floor(sorted.length / 2)]} ms (${sorted.join(', ')})`;
}

/** @param {import('./app.mjs').Subject} subject */
async function measureStart(subject) {
  const { startedAt, page, end } = await start(subject);
  const { paint, field } = await page.evaluate(async (isApp) => {
    /** @template T @param {() => T} look @returns {Promise<NonNullable<T>>} */
    const until = async (look) => {
      for (;;) {
        const found = look();
        if (found) return found;
        await new Promise((done) => globalThis.setTimeout(done, 4));
      }
    };
    const entry = await until(() => performance.getEntriesByName('first-paint')[0]);
    if (isApp) await until(() => document.querySelector('[contenteditable="true"]'));
    return { paint: performance.timeOrigin + entry.startTime, field: isApp ? Date.now() : 0 };
  }, subject.isApp);
  await end();
  return { paint: Math.round(paint - startedAt), field: field && field - startedAt };
}
