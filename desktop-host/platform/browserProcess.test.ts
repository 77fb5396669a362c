import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { BrowserProcess } from './browserProcess';
import { x11Flags } from './launchBrowser.mjs';
import { startDisplay } from './startDisplay.testing';

test('a browser that refuses to start is quoted', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'quorvanel-browser-'));
  const browser = join(folder, 'browser');
  writeFileSync(browser, '#!/bin/sh\necho "No usable sandbox!" >&2\nexit 1\n', { mode: 0o700 });
  vi.stubEnv('QUORVANEL_CHROMIUM', browser);
  const starting = BrowserProcess.start({ folder, flags: [], onLaunch() {} });
  await expect(starting).rejects.toThrow('Chromium ended with code 1 instead of starting. No usable sandbox!');
  vi.unstubAllEnvs();
  rmSync(folder, { recursive: true, force: true, maxRetries: 3 });
});

test('a window that is still opening does not outlive the browser', async () => {
  const stopDisplay = await startDisplay();
  const folder = mkdtempSync(join(tmpdir(), 'quorvanel-browser-'));
  const browser = await BrowserProcess.start({ folder, flags: x11Flags('Test'), onLaunch() {} });
  const opening = browser.openWindow();
  await Promise.all([browser.quit(), expect(opening).rejects.toThrow()]);
  const processes = () => execFileSync('ps', ['-eo', 'args'], { encoding: 'utf8' }).split('\n');
  await vi.waitFor(() => expect(processes().filter((command) => command.includes(folder))).toEqual([]));
  stopDisplay();
  rmSync(folder, { recursive: true, force: true, maxRetries: 3 });
});
