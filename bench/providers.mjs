// Measures in the browser how long reading a streamed reply takes. Run it with `node bench/providers.mjs`.
import { rmSync } from 'node:fs';
import { resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { build } from 'esbuild';
import { chromium } from 'playwright-core';
import { buildSettings } from '../scripts/buildSettings.mjs';
import { findChromium } from '../scripts/chromium.mjs';

const outfile = 'build/bench/providers/page.js';
await build({
  entryPoints: ['bench/pages/providers.ts'],
  outfile,
  bundle: true,
  minify: true,
  format: 'iife',
  define: { ...buildSettings, 'process.env.NODE_ENV': '"production"' },
  logLevel: 'warning',
});
const browser = await chromium.launch({ executablePath: findChromium() });
try {
  const page = await browser.newPage();
  // Any `file:` URL works. An empty page has no `crypto.randomUUID`.
  await page.goto(pathToFileURL(resolve(outfile)).href);
  await page.addScriptTag({ path: outfile });
  /** @type {[string, string][]} */
  const report = await page.evaluate('measureStreams()');
  for (const [what, result] of report) console.log(`${what.padEnd(48)}${result}`);
} finally {
  await browser.close();
  rmSync('build/bench/providers', { recursive: true, force: true });
}
