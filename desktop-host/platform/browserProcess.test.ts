import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { BrowserProcess } from './browserProcess';

test('a browser that refuses to start is quoted', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'quorvanel-browser-'));
  const browser = join(folder, 'browser');
  writeFileSync(browser, '#!/bin/sh\necho "No usable sandbox!" >&2\nexit 1\n', { mode: 0o700 });
  vi.stubEnv('QUORVANEL_CHROMIUM', browser);
  const starting = BrowserProcess.start({ folder, flags: [], onLaunch() {} });
  await expect(starting).rejects.toThrow('Chromium ended with code 1 instead of starting. No usable sandbox!');
  rmSync(folder, { recursive: true });
});
