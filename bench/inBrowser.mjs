import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { build } from 'esbuild';
import { chromium } from 'playwright-core';
import { buildSettings } from '../scripts/buildSettings.mjs';
import { findChromium } from '../scripts/chromium.mjs';

/**
 * Bundles a page for production, opens it in the installed browser and runs the measurement on it.
 * @param {string} entryPoint
 * @param {(page: import('playwright-core').Page) => Promise<void>} measure
 * @param {string[]} [browserArgs]
 */
export async function inBrowser(entryPoint, measure, browserArgs = []) {
  const folder = mkdtempSync(join(tmpdir(), 'quorvanel-bench-'));
  try {
    await build({
      entryPoints: [entryPoint],
      outfile: `${folder}/page.js`,
      bundle: true,
      minify: true,
      format: 'iife',
      jsx: 'automatic',
      // Only Vite has `import.meta.glob`. Here it finds no files.
      define: { ...buildSettings, 'process.env.NODE_ENV': '"production"', 'import.meta.glob': 'Object' },
      external: ['mermaid'],
      // Only Vite understands this path. No measurement reads a PDF.
      alias: { 'pdfjs-dist/build/pdf.worker.min.mjs?url': 'data:text/javascript,export default ""' },
      loader: Object.fromEntries(['.woff2', '.woff', '.ttf', '.webp', '.webm'].map((ending) => [ending, 'file'])),
      logLevel: 'error',
    });
    writeFileSync(
      `${folder}/index.html`,
      '<!doctype html><meta charset="utf-8"><link rel="stylesheet" href="page.css"><body><script src="page.js"></script>',
    );
    const browser = await chromium.launch({ executablePath: findChromium(), args: browserArgs });
    try {
      const page = await browser.newPage();
      page.on('pageerror', (error) => console.error(error));
      await page.goto(pathToFileURL(`${folder}/index.html`).href);
      await page.evaluate(() => document.fonts.ready);
      await measure(page);
    } finally {
      await browser.close();
    }
  } finally {
    rmSync(folder, { recursive: true });
  }
}
