// Measures what one event of a streamed reply costs in the chat store. Run it with `node bench/chat.mjs`.
import { rmSync } from 'node:fs';
import { build } from 'esbuild';
import { buildSettings } from '../scripts/buildSettings.mjs';

const outfile = 'build/bench/chat.mjs';
await build({
  entryPoints: ['bench/chat.ts'],
  outfile,
  bundle: true,
  platform: 'node',
  format: 'esm',
  packages: 'external',
  define: buildSettings,
  logLevel: 'warning',
});
await import(`../${outfile}`);
rmSync(outfile);
