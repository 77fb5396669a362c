// Measures how long a user waits for a reply to appear, in the built app with the local cloud: from the arrival of the
// first word until it is painted.
// Run it: node bench/road.mjs
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { appWindow, signUp, start } from './app.mjs';

const TURNS = 50;
const folder = mkdtempSync(join(tmpdir(), 'quorvanel-bench-'));
const subject = appWindow(folder, { flags: ['--headless'] });
await signUp(subject);
const { page, end } = await start(subject);
const field = page.locator('.cm-content');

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
await end();
rmSync(folder, { recursive: true, force: true, maxRetries: 5 });

/** Runs in the page. Measures from the network's first piece of the reply's text to the frame that shows it. */
function watchFirstWord() {
  const { read } = ReadableStreamDefaultReader.prototype;
  const lastReply = () => [...document.querySelectorAll('[data-msg-role="assistant"]')].at(-1);
  const earlierReply = lastReply();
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
      const isShown = lastReply() !== earlierReply && lastReply()?.querySelector('p');
      if (!arrivedAt || !isShown) return void requestAnimationFrame(look);
      ReadableStreamDefaultReader.prototype.read = read;
      requestAnimationFrame(() => resolve(performance.now() - arrivedAt));
    });
  });
}
