import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { expect, test, vi } from 'vitest';
import { debugPortFlag, HEADLESS_FLAGS, launchBrowser } from './launchBrowser.mjs';

test.each([
  { LANG: 'de_DE.UTF-8', LANGUAGE: '', languages: 'de-DE,de,en-US,en' },
  { LANG: 'ru_RU.UTF-8', LANGUAGE: 'fr:de', languages: 'fr,de,ru-RU,ru,en-US,en' },
  { LANG: 'C.UTF-8', LANGUAGE: 'de', languages: 'en-US,en' },
])(
  'pages find the languages of a desktop with $LANG and "$LANGUAGE", also those that the browser does not speak',
  async ({ languages, ...env }) => {
    for (const [name, value] of Object.entries({ LC_ALL: '', LC_MESSAGES: '', ...env })) vi.stubEnv(name, value);
    const folder = mkdtempSync(join(tmpdir(), 'quorvanel-languages-'));
    const launched = launchBrowser(folder, [...HEADLESS_FLAGS, debugPortFlag(0)]);
    vi.unstubAllEnvs();
    const address = await new Promise<string>((found) => {
      let printed = '';
      launched.stderr?.on('data', (chunk) => {
        printed += chunk;
        const match = /listening on (\S+)/.exec(printed);
        if (match?.[1]) found(match[1]);
      });
    });
    const browser = await chromium.connectOverCDP(address);
    const page = await browser.contexts()[0]?.newPage();
    const found = await page?.evaluate(() => navigator.languages.join());
    launched.kill();
    await once(launched, 'exit');
    rmSync(folder, { recursive: true, force: true, maxRetries: 3 });
    expect(found).toBe(languages);
  },
);
