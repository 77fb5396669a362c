// Measures the Markdown view in the browser, beside the packages that others use. Run it with `node bench/markdown.mjs`.
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { build } from 'esbuild';
import { chromium } from 'playwright-core';
import { buildSettings } from '../scripts/buildSettings.mjs';
import { findChromium } from '../scripts/chromium.mjs';

const folder = mkdtempSync(join(tmpdir(), 'quorvanel-bench-'));
await build({
  entryPoints: ['bench/pages/markdown.tsx'],
  outfile: `${folder}/page.js`,
  bundle: true,
  minify: true,
  format: 'iife',
  jsx: 'automatic',
  define: { ...buildSettings, 'process.env.NODE_ENV': '"production"' },
  loader: { '.woff2': 'file', '.woff': 'file', '.ttf': 'file' },
  logLevel: 'warning',
});
writeFileSync(
  `${folder}/index.html`,
  '<!doctype html><meta charset="utf-8"><link rel="stylesheet" href="page.css"><body><script src="page.js"></script>',
);

const browser = await chromium.launch({ executablePath: findChromium() });
try {
  const page = await browser.newPage();
  page.on('pageerror', (error) => console.error(error));
  await page.goto(pathToFileURL(`${folder}/index.html`).href);
  await page.evaluate(() => document.fonts.ready);
  for (const measure of ['measureWholeReply', 'measureStreaming', 'measureHostileTexts']) {
    /** @type {[string, string][]} */
    const report = await page.evaluate(`${measure}()`);
    for (const [what, result] of report) console.log(`${what.padEnd(48)}${result}`);
  }
} finally {
  await browser.close();
  rmSync(folder, { recursive: true });
}
