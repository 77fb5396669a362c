// From `npm start` to the first paint of the main window, next to what a bare app window of the browser takes.
// Run it on a desktop, with everything built: node bench/start.mjs
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { chromium } from 'playwright-core';
import { findChromium } from '../scripts/chromium.mjs';

const ROUNDS = 7;
const folder = mkdtempSync(join(tmpdir(), 'quorvanel-bench-'));

/** @type {Record<string, { command: string, args: string[], isPage: (url: string) => boolean }>} */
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
    isPage: (url) => url.startsWith('data:'),
  },
  'npm start': {
    command: 'npm',
    args: ['start', '--', `--user-data=${join(folder, 'app')}`, '--debug-port=0'],
    isPage: (url) => url.endsWith('/index.html'),
  },
};

/** @type {Record<string, number[]>} */
const times = {};
// In turns, so that whatever else the machine does disturbs both alike.
for (let round = 0; round <= ROUNDS; round += 1) {
  for (const [name, subject] of Object.entries(subjects)) {
    const duration = await measureFirstPaint(subject);
    // The first start fills the profile.
    if (round > 0) times[name] = [...(times[name] ?? []), duration].sort((a, b) => a - b);
  }
}
for (const [name, durations] of Object.entries(times)) {
  console.log(`${name}: median ${durations[Math.floor(ROUNDS / 2)]} ms (${durations.join(', ')})`);
}
rmSync(folder, { recursive: true, force: true });

/** @param {{ command: string, args: string[], isPage: (url: string) => boolean }} subject */
async function measureFirstPaint({ command, args, isPage }) {
  const startedAt = Date.now();
  const app = spawn(command, args, { stdio: ['ignore', 'pipe', 'pipe'] });
  const address = await new Promise((resolve) => {
    let printed = '';
    /** @param {Buffer} chunk */
    const read = (chunk) => {
      printed += chunk;
      const found = /looked at under (\S+)|DevTools listening on (\S+)/.exec(printed);
      if (found) resolve(found[1] ?? found[2]);
    };
    app.stdout.on('data', read);
    app.stderr.on('data', read);
  });
  const browser = await chromium.connectOverCDP(address);
  let paintedAt;
  while (!paintedAt) {
    const page = browser
      .contexts()
      .flatMap((context) => context.pages())
      .find((candidate) => isPage(candidate.url()));
    paintedAt = await page?.evaluate(() => {
      const paint = performance.getEntriesByName('first-paint')[0];
      return paint && performance.timeOrigin + paint.startTime;
    });
    await setTimeout(20);
  }
  await browser.close();
  app.kill();
  await once(app, 'exit');
  return Math.round(paintedAt - startedAt);
}
