import { rmSync } from 'node:fs';
import { basename, resolve } from 'node:path';
import { build } from 'esbuild';
import { buildSettings } from '../scripts/buildSettings.mjs';

/**
 * Bundles a measurement that needs no browser, and runs it. The bundle is inside the project, where it finds the
 * packages.
 * @param {string} entryPoint
 */
export async function runInNode(entryPoint) {
  const folder = resolve(`build/bench/${basename(entryPoint, '.ts')}-${process.pid}`);
  const outfile = `${folder}/main.mjs`;
  try {
    await build({
      entryPoints: [entryPoint],
      outfile,
      bundle: true,
      platform: 'node',
      format: 'esm',
      packages: 'external',
      define: buildSettings,
      logLevel: 'warning',
    });
    await import(outfile);
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
}
