// Paints the preview pictures: node render.mjs [part of a scene's name …]
import { existsSync } from 'node:fs';
import { mkdir, readdir, readFile, writeFile } from 'node:fs/promises';
import { delimiter, dirname, extname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { chromium } from 'playwright-core';

const STUDIO = dirname(fileURLToPath(import.meta.url));
const OUTPUT = process.env.OUTPUT ?? join(STUDIO, '..', 'public', 'image-templates');
const ADDRESS = 'http://studio.test/';
const PAGE_COUNT = 4;
const MEDIA_TYPES = { '.js': 'text/javascript', '.html': 'text/html' };

const wanted = process.argv.slice(2);
/**
 * Every page draws from this one array and removes what it takes. A word from the command line
 * picks each scene whose name contains it, and without words all are painted.
 */
const scenes = (await readdir(join(STUDIO, 'scenes')))
  .map((name) => name.replace('.js', ''))
  .filter((name) => wanted.length === 0 || wanted.some((part) => name.includes(part)));

await mkdir(OUTPUT, { recursive: true });
const browser = await chromium.launch({
  executablePath: process.env.CHROMIUM ?? findChromium(),
  // The sculpted scenes run on the software renderer, which needs longer than the watchdog allows.
  args: ['--use-angle=swiftshader', '--enable-unsafe-swiftshader', '--disable-gpu-watchdog'],
});
let failureCount = 0;
// Four pages at most, and no more than there are scenes: two scenes open two pages. If no name
// matches, none opens and the exit code is 0.
await Promise.all(Array.from({ length: Math.min(PAGE_COUNT, scenes.length) }, paintUntilDone));
await browser.close();
process.exitCode = failureCount > 0 ? 1 : 0;

/**
 * Takes scenes until the shared list is empty. `shift` runs without a pause between looking and
 * removing, so two pages can't get the same scene. A scene that fails is counted and the page goes
 * on with the next.
 */
async function paintUntilDone() {
  const page = await browser.newPage();
  page.on('console', (message) => console.log(message.text()));
  // Has to be in place before `goto`, because the address has no server behind it: the files come
  // from this folder.
  await page.route(`${ADDRESS}**`, serveStudioFile);
  await page.goto(`${ADDRESS}easel.html`);
  for (let scene = scenes.shift(); scene; scene = scenes.shift()) {
    const startedAt = Date.now();
    try {
      const picture = await page.evaluate((name) => window.paintScene(name), scene);
      const bytes = Buffer.from(picture.base64, 'base64');
      await writeFile(join(OUTPUT, picture.file), bytes);
      const seconds = ((Date.now() - startedAt) / 1000).toFixed(1);
      console.log(`${picture.file}  ${(bytes.length / 1024).toFixed(1)} KB  quality ${picture.quality}  ${seconds} s`);
    } catch (error) {
      failureCount += 1;
      console.error(`${scene}: ${error.message}`);
    }
  }
}

/**
 * Gives the first match in the order of PATH, or undefined if no folder has one.
 */
function findChromium() {
  const folders = (process.env.PATH ?? '').split(delimiter);
  return folders.map((folder) => join(folder, 'chromium')).find((file) => existsSync(file));
}

async function serveStudioFile(route) {
  const path = new URL(route.request().url()).pathname;
  try {
    const body = await readFile(join(STUDIO, path));
    await route.fulfill({ body, contentType: MEDIA_TYPES[extname(path)] });
  } catch {
    await route.fulfill({ status: 404 });
  }
}
