/*
 * Checks that a host started by `startPlatform` works with a browser that is already running,
 * handed over in `globalThis.quorvanelLauncher`. The global has to be set before the platform
 * starts; then a page loaded through a custom scheme shows that the browser responds, and the exit
 * code has to reach the launcher's `exit`.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { afterEach, expect, test, vi } from 'vitest';
import { HEADLESS_FLAGS, launchBrowser, x11Flags } from './launchBrowser.mjs';
import { startDisplay } from './startDisplay.testing';
import { startPlatform } from './startPlatform';

afterEach(() => {
  globalThis.quorvanelLauncher = undefined;
});

test.each([
  { display: 'none', flags: HEADLESS_FLAGS },
  { display: 'x11', flags: x11Flags('Launcher test') },
])('the host uses a browser that was launched before it, on display $display', async ({ display, flags }) => {
  const stopDisplay = display === 'x11' ? await startDisplay() : () => {};
  const userDataFolder = mkdtempSync(join(tmpdir(), 'quorvanel-launcher-'));
  // Has to be the folder that the host asks for, because `takeLaunchedBrowser` returns null for
  // any other.
  const folder = join(userDataFolder, 'browser');
  const exit = vi.fn();
  globalThis.quorvanelLauncher = { browser: { folder, process: launchBrowser(folder, flags) }, exit };
  await setTimeout(2000);

  const platform = startPlatform({ appName: 'Launcher test', userDataFolder, headless: display === 'none' });
  await platform.app.whenReady();
  platform.session().handleScheme('quorvanel', async () => new Response('<p>'));
  const window = platform.createWindow({ width: 400, height: 300, bridge: '' });
  const loaded = new Promise<void>((resolve) => window.page.on('loaded', resolve));
  window.page.loadUrl('quorvanel://app/');
  await loaded;

  // With a launcher set, `exitProcess` calls the mock instead of `process.exit`, which would end
  // the test run.
  platform.app.exit(75);
  await vi.waitFor(() => expect(exit).toHaveBeenCalledWith(75));
  stopDisplay();
  rmSync(userDataFolder, { recursive: true, force: true });
});
