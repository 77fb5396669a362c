// What a user waits for on the main road, in the built app with the local cloud: from the start to a message field that
// takes text, and from the first word's arrival to its place on the screen. Then the memory after 100 messages.
// Run it with port 8080 free: node bench/road.mjs
import { execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium } from 'playwright-core';

const TURNS = 50;
const folder = mkdtempSync(join(tmpdir(), 'quorvanel-bench-'));

const first = await startApp();
await first.page.getByText('Create an account').click();
await first.page.getByText('Continue with email').click();
await first.page.locator('input[name=name]').fill('Ada');
await first.page.locator('input[name=email]').fill('ada@example.org');
await first.page.locator('input[name=password]').fill('correct horse');
// The app starts anew into the account, which ends this connection.
await first.page.keyboard.press('Enter');
await new Promise((resolve) => first.browser.once('disconnected', resolve));
await first.stop();

const begin = Date.now();
const { page, pid, stop } = await startApp();
const field = page.locator('.cm-content');
await field.waitFor();
console.log(`npm start to a message field that takes text: ${Date.now() - begin} ms`);

const waits = [];
for (let turn = 0; turn < TURNS; turn += 1) {
  await page.evaluate(watchFirstWord);
  await field.click();
  await page.keyboard.insertText(`Question ${turn}: what is the capital of country number ${turn}?`);
  await page.keyboard.press('Enter');
  waits.push(await page.evaluate(() => /** @type {any} */ (window).firstWordWait));
  await page.getByRole('button', { name: 'Stop' }).waitFor({ state: 'detached' });
}
waits.sort((a, b) => a - b);
console.log(
  `first word's arrival to its paint: median ${waits[TURNS / 2]?.toFixed(0)} ms, longest ${waits.at(-1)?.toFixed(0)} ms`,
);
console.log(`memory after ${2 * TURNS} messages: ${memoryOf(pid)} MB, of all processes together`);
await stop();
rmSync(folder, { recursive: true, force: true, maxRetries: 5 });

async function startApp() {
  const app = spawn('npm', ['start', '--', '--headless', '--debug-port=0', `--user-data=${folder}`], {
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  let printed = '';
  /** @type {string} */
  const address = await new Promise((resolve) => {
    app.stdout.on('data', (chunk) => {
      printed += chunk;
      const found = /looked at under (\S+)/.exec(printed);
      if (found?.[1]) resolve(found[1]);
    });
  });
  const browser = await chromium.connectOverCDP(address);
  let page;
  while (!page) {
    page = browser
      .contexts()
      .flatMap((context) => context.pages())
      .find((candidate) => candidate.url().includes('/index.html'));
    await new Promise((resolve) => setTimeout(resolve, 5));
  }
  async function stop() {
    app.kill();
    await once(app, 'exit');
  }
  return { browser, page, pid: Number(app.pid), stop };
}

/** Runs in the page: from the network's first piece of the reply's text to the frame that shows it. */
function watchFirstWord() {
  const { read } = ReadableStreamDefaultReader.prototype;
  const replies = () => document.querySelectorAll('[data-msg-role="assistant"]');
  const earlierReplies = replies().length;
  /** @type {any} */ (window).firstWordWait = new Promise((resolve) => {
    let arrivedAt = 0;
    ReadableStreamDefaultReader.prototype.read = async function (/** @type {unknown[]} */ ...args) {
      const result = await Reflect.apply(read, this, args);
      if (!arrivedAt && result.value && new TextDecoder().decode(result.value).includes('"content"')) {
        arrivedAt = performance.now();
      }
      return result;
    };
    requestAnimationFrame(function look() {
      const isShown = replies().length > earlierReplies && [...replies()].at(-1)?.querySelector('p');
      if (!arrivedAt || !isShown) return void requestAnimationFrame(look);
      ReadableStreamDefaultReader.prototype.read = read;
      requestAnimationFrame(() => resolve(performance.now() - arrivedAt));
    });
  });
}

/** The proportional memory of a process and all that it started. @param {number} rootPid */
function memoryOf(rootPid) {
  const parents = execFileSync('ps', ['-eo', 'pid=,ppid='], { encoding: 'utf8' })
    .trim()
    .split('\n')
    .map((line) => line.trim().split(/\s+/).map(Number));
  const pids = new Set([rootPid]);
  // Parents come before their children in this list, but for pids that were used again.
  for (let round = 0; round < 5; round += 1) {
    for (const [pid = 0, parent = 0] of parents) if (pids.has(parent)) pids.add(pid);
  }
  let kilobytes = 0;
  for (const pid of pids) {
    try {
      kilobytes += Number(/^Pss:\s+(\d+)/m.exec(readFileSync(`/proc/${pid}/smaps_rollup`, 'utf8'))?.[1] ?? 0);
    } catch {
      // It has ended meanwhile.
    }
  }
  return Math.round(kilobytes / 1024);
}
