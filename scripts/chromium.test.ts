import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, expect, test, vi } from 'vitest';
import { findChromium } from './chromium.mjs';

const folder = mkdtempSync(join(tmpdir(), 'quorvanel-path-'));
afterEach(() => rmSync(folder, { recursive: true }));

test('a confined browser is passed over for another of its family', () => {
  vi.stubEnv('PATH', folder);
  vi.stubEnv('QUORVANEL_CHROMIUM', undefined);
  writeFileSync(join(folder, 'chromium-browser'), '#!/bin/sh\nexec /snap/bin/chromium "$@"\n');
  expect(findChromium([])).toBeUndefined();
  writeFileSync(join(folder, 'microsoft-edge'), '#!/bin/sh\nexec /opt/microsoft/msedge/msedge "$@"\n');
  expect(findChromium([])).toBe(join(folder, 'microsoft-edge'));
});
