import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { BridgeLink } from '../desktop-host/platform/platform';
import { startPlatform } from '../desktop-host/platform/startPlatform';

const MEGABYTE = 1024 * 1024;

const userDataFolder = mkdtempSync(join(tmpdir(), 'quorvanel-bench-'));
const platform = startPlatform({ appName: 'Quorvanel bench', userDataFolder, headless: true });
process.on('exit', () => rmSync(userDataFolder, { recursive: true, force: true }));

await platform.app.whenReady();
platform.session().handleScheme('quorvanel', async () => new Response('<p>'));
platform.ipc.handle('answer', (_call, message) => message);
platform.ipc.handle('receive', () => {});
platform.ipc.handle('report', (_call, name, milliseconds) => {
  console.log(`${name}: ${(milliseconds as number).toFixed(2)} ms`);
});
platform.ipc.handle('done', () => platform.app.exit(0));

const window = platform.createWindow({ width: 400, height: 300, bridge: `(${measure})(hostLink, ${MEGABYTE})` });
window.page.loadUrl('quorvanel://app/');

/** Runs in the page, as its bridge script. */
async function measure(link: BridgeLink, megabyte: number): Promise<void> {
  async function time(run: () => Promise<unknown>): Promise<number> {
    const start = performance.now();
    await run();
    return performance.now() - start;
  }

  const times: number[] = [];
  for (let round = 0; round < 2000; round++) times.push(await time(() => link.invoke('answer', { id: 'c1', round })));
  times.splice(0, 200); // warming up
  times.sort((a, b) => a - b);
  await link.invoke('report', 'a small call, median', times[Math.floor(times.length / 2)]);
  await link.invoke('report', 'a small call, 95 % are faster than', times[Math.floor(times.length * 0.95)]);

  const text = 'x'.repeat(megabyte);
  await link.invoke('report', 'a call with 1 MB of text each way', await time(() => link.invoke('answer', text)));
  const bytes = new Uint8Array(50 * megabyte);
  await link.invoke('report', 'a call with 50 MB of bytes', await time(() => link.invoke('receive', { bytes })));
  await link.invoke('done');
}
