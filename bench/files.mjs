// Attaches a photo of 24 megapixels, then sends messages with one file of 20 MB and with ten of 2 MB, nearly the most
// that the cloud accepts. Measures when the text and the files are on the disk, the longest task of the page, and the
// memory of the largest process.
// Run it with everything built: node bench/files.mjs
import { mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import Database from 'better-sqlite3';
import { appWindow, largestProcessOf, signUp, start } from './app.mjs';

const TOTAL_BYTES = 20 * 1024 * 1024;
const folder = mkdtempSync(join(tmpdir(), 'quorvanel-bench-'));
const userDataFolder = join(folder, 'app');
const subject = appWindow(userDataFolder, { flags: ['--headless'] });
await signUp(subject);
const { page, pid, end } = await start(subject);
await page.getByRole('textbox').waitFor();
const profiles = join(userDataFolder, 'profiles/v1');
const db = new Database(join(profiles, readdirSync(profiles)[0] ?? '', 'quorvanel.db'), { readonly: true });
const countWords = db.prepare('SELECT count(*) FROM messages WHERE content = ?').pluck();
const countFiles = db.prepare('SELECT count(*) FROM attachments WHERE octet_length(url) > 1000000').pluck();

await page.evaluate(watchLongestTask);
const photoMs = await page.evaluate(attachPhoto);
const photoFrozenMs = await page.evaluate(() => /** @type {any} */ (window).longestTask);
console.log(`photo: ready after ${Math.round(photoMs)} ms; longest task of the page ${photoFrozenMs} ms`);
await page.getByRole('button', { name: /^Remove/ }).click();

let filesBefore = 0;
for (const count of [0, 0, 1, 10]) {
  const words = `Here are ${count} files, ${performance.now()}`;
  await page.getByRole('button', { name: 'New', exact: true }).click();
  if (count > 0) await attach(count);
  await page.getByRole('textbox').fill(words);
  await page.evaluate(watchLongestTask);
  const sentAt = performance.now();
  await page.keyboard.press('Enter');
  const wordsMs = await until(() => countWords.get(words) === 1, sentAt);
  const filesMs = await until(() => countFiles.get() === filesBefore + count, sentAt);
  filesBefore += count;
  const largest = largestProcessOf(pid);
  await setTimeout(2_000);
  const frozenMs = await page.evaluate(() => /** @type {any} */ (window).longestTask);
  console.log(
    `${count} files: words on the disk after ${wordsMs} ms, all files after ${filesMs} ms; ` +
      `longest task of the page ${frozenMs} ms, largest process ${largest} MB`,
  );
}
db.close();
await end();
rmSync(folder, { recursive: true, force: true, maxRetries: 5 });

/** @param {number} count */
async function attach(count) {
  const paths = Array.from({ length: count }, (_, index) => join(folder, `book-${count}-${index}.pdf`));
  for (const path of paths) writeFileSync(path, Buffer.alloc(TOTAL_BYTES / count, path));
  await page.getByRole('button', { name: 'Attach or configure' }).click();
  // Passes only the paths, because Playwright would send the content of the files.
  const devTools = await page.context().newCDPSession(page);
  await devTools.send('Page.enable');
  await devTools.send('Page.setInterceptFileChooserDialog', { enabled: true });
  devTools.once('Page.fileChooserOpened', ({ backendNodeId }) =>
    devTools.send('DOM.setFileInputFiles', { files: paths, backendNodeId }),
  );
  await page.getByRole('menuitem', { name: 'Add files' }).click();
  await page
    .getByText(`book-${count}-${count - 1}`)
    .first()
    .waitFor();
  await page.getByRole('button', { name: 'Send message', disabled: false }).waitFor();
}

/** @param {() => boolean} isDone @param {number} since */
async function until(isDone, since) {
  while (!isDone()) await setTimeout(2);
  return Math.round(performance.now() - since);
}

/** Runs in the page. Resolves to the time until the photo is attached, in ms. */
async function attachPhoto() {
  const canvas = new OffscreenCanvas(6000, 4000);
  const context = canvas.getContext('2d');
  for (let x = 0; context && x < 6000; x += 4) {
    context.fillStyle = `hsl(${(x * x) % 360} 50% 50%)`;
    context.fillRect(x, 0, 4, 4000);
  }
  const photo = new File([await canvas.convertToBlob({ type: 'image/jpeg' })], 'photo.jpg', { type: 'image/jpeg' });
  await new Promise((resolve) => window.setTimeout(resolve, 1_000));
  /** @type {any} */ (window).longestTask = 0;
  const startedAt = performance.now();
  window.dispatchEvent(new CustomEvent('qv:composer-attach-files', { detail: { files: [photo] } }));
  while (!document.querySelector('.qv-attachment-tile img')) await new Promise(requestAnimationFrame);
  return performance.now() - startedAt;
}

/** Runs in the page. */
function watchLongestTask() {
  /** @type {any} */ (window).longestTask = 0;
  new PerformanceObserver((list) => {
    for (const { duration } of list.getEntries()) {
      /** @type {any} */ (window).longestTask = Math.max(/** @type {any} */ (window).longestTask, duration);
    }
  }).observe({ type: 'longtask' });
}
