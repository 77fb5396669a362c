// From `npm start` to the first paint of the main window and to a field that takes text, next to what a bare app window of
// the browser takes. The account is signed in, as on most days.
// Run it on a desktop, with everything built: node bench/start.mjs [OTHER CHECKOUT TO COMPARE WITH …]
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { chromium } from 'playwright-core';
import { findChromium } from '../scripts/chromium.mjs';

const ROUNDS = 7;
const folder = mkdtempSync(join(tmpdir(), 'quorvanel-bench-'));

/** @typedef {{ command: string, args: string[], cwd?: string, isApp: boolean }} Subject */
/** @type {Record<string, Subject>} */
const subjects = {
  'bare app window': {
    command: findChromium() ?? 'chromium',
    args: [
      '--app=data:text/html,<p>Loading</p>',
      `--user-data-dir=${join(folder, 'bare')}`,
      '--remote-debugging-port=0',
      '--no-first-run',
      '--password-store=basic',
      ...(process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : []),
    ],
    isApp: false,
  },
};
for (const [index, checkout] of ['.', ...process.argv.slice(2)].entries()) {
  const args = [`--user-data=${join(folder, `app${index}`)}`, '--debug-port=0'];
  const cwd = resolve(checkout);
  await signUp({ command: 'npm', args: ['start', '--', ...args], cwd, isApp: true });
  subjects[`npm start in ${checkout}`] = { command: 'npm', args: ['start', '--', ...args], cwd, isApp: true };
  subjects[`without npm in ${checkout}`] = {
    command: process.execPath,
    args: ['scripts/start.mjs', ...args],
    cwd,
    isApp: true,
  };
}

/** @type {Record<string, { paint: number[], field: number[] }>} */
const times = {};
// In turns, so that whatever else the machine does disturbs all alike.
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

/** @param {Subject} subject */
async function start({ command, args, cwd, isApp }) {
  const startedAt = Date.now();
  const app = spawn(command, args, { cwd, stdio: ['ignore', 'pipe', 'pipe'] });
  return { startedAt, app, ...(await connect(app, isApp)) };
}

/**
 * Connects to the browser that is named next.
 * @param {import('node:child_process').ChildProcessByStdio<null, import('node:stream').Readable, import('node:stream').Readable>} app
 * @param {boolean} isApp
 */
async function connect(app, isApp) {
  const address = await new Promise((found, failed) => {
    let printed = '';
    /** @param {Buffer} chunk */
    const read = (chunk) => {
      printed += chunk;
      const match = /looked at under (\S+)|DevTools listening on (\S+)/.exec(printed);
      if (match) found(match[1] ?? match[2]);
    };
    app.stdout.on('data', read);
    app.stderr.on('data', read);
    app.once('exit', () => failed(new Error(`The app ended instead of starting:\n${printed}`)));
  });
  const browser = await chromium.connectOverCDP(address);
  for (;;) {
    const page = browser
      .contexts()
      .flatMap((context) => context.pages())
      .find((candidate) => (isApp ? /\/index\.html/ : /^data:/).test(candidate.url()));
    if (page) return { browser, page };
    await setTimeout(5);
  }
}

/** @param {Subject} subject */
async function signUp(subject) {
  const { app, page } = await start(subject);
  await page.getByRole('button', { name: 'Create an account', exact: true }).click();
  await page.getByRole('button', { name: 'Continue with email', exact: true }).click();
  await page.getByLabel('Name').fill('Mara');
  await page.getByLabel('Email', { exact: true }).fill('mara@example.com');
  await page.getByLabel('Password', { exact: true }).fill('correct horse battery');
  await page.getByRole('button', { name: 'Create Account', exact: true }).click();
  const again = await connect(app, true); // it starts again
  await again.page.getByRole('textbox').waitFor();
  await again.browser.close();
  await end(app);
}

/** @param {Subject} subject */
async function measureStart(subject) {
  const { startedAt, app, browser, page } = await start(subject);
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
  await browser.close();
  await end(app);
  return { paint: Math.round(paint - startedAt), field: field && field - startedAt };
}

/** @param {import('node:child_process').ChildProcess} app */
async function end(app) {
  app.kill();
  await once(app, 'exit');
}
