import { rmSync } from 'node:fs';
import { build } from 'esbuild';
import { buildSettings } from '../scripts/buildSettings.mjs';

const outfile = 'build/bench/persistence.mjs';
await build({
  entryPoints: ['bench/pages/persistence.ts'],
  outfile,
  bundle: true,
  platform: 'node',
  format: 'esm',
  packages: 'external',
  define: buildSettings,
  logLevel: 'warning',
});
await import(`../${outfile}`);
rmSync('build/bench', { recursive: true });
