import { rmSync } from 'node:fs';
import { build } from 'esbuild';

const outfile = 'build/bench/database.mjs';
await build({
  entryPoints: ['bench/database.ts'],
  outfile,
  bundle: true,
  platform: 'node',
  format: 'esm',
  packages: 'external',
  logLevel: 'warning',
});
await import(`../${outfile}`);
rmSync('build/bench', { recursive: true });
