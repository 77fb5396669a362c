/*
 * Starts real headless browsers with `launchBrowser` and checks them from outside, with locales
 * and a full disk simulated through environment variables and a symbolic link. Control follows one
 * path: launch, wait in `findAddress` for the address on stderr, use the browser, kill it, await
 * its exit. The locale tests take this path through `look`, which also attaches Playwright to that
 * address; the disk test has its own `launch`, which needs no page.
 */
import type { ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium, type Page } from 'playwright-core';
import { expect, onTestFinished, test, vi } from 'vitest';
import { debugPortFlag, HEADLESS_FLAGS, launchBrowser } from './launchBrowser.mjs';

/**
 * Rejects with the collected stderr if the browser exits first, so a test can match the cause,
 * such as ENOSPC. An exit after the address was found changes nothing, because the promise is
 * already settled.
 */
function findAddress(launched: ChildProcess): Promise<string> {
  return new Promise((resolve, reject) => {
    let printed = '';
    launched.once('exit', () => reject(new Error(printed)));
    launched.stderr?.on('data', (chunk) => {
      printed += chunk;
      const match = /listening on (\S+)/.exec(printed);
      if (match?.[1]) resolve(match[1]);
    });
  });
}

/** Launches a browser with these locales, and returns what `find` finds in a page. */
async function look<Found>(locales: Record<string, string>, find: (page: Page, folder: string) => Promise<Found>) {
  const unset = { LC_ALL: '', LC_CTYPE: '', LC_MESSAGES: '', LANG: '', LANGUAGE: '' };
  // The empty values come first, so the locales of the test override them and the machine's own
  // never reach the browser.
  for (const [name, value] of Object.entries({ ...unset, ...locales })) vi.stubEnv(name, value);
  const folder = mkdtempSync(join(tmpdir(), 'quorvanel-locale-'));
  const launched = launchBrowser(folder, [...HEADLESS_FLAGS, debugPortFlag(0)]);
  vi.unstubAllEnvs();
  const browser = await chromium.connectOverCDP(await findAddress(launched));
  const found = await find((await browser.contexts()[0]?.newPage()) as Page, folder);
  launched.kill();
  await once(launched, 'exit');
  rmSync(folder, { recursive: true, force: true, maxRetries: 3 });
  return found;
}

// LANGUAGE precedes LANG, and English ends the list: `fr:de` with `ru_RU.UTF-8` gives fr,de, then
// ru-RU,ru, then en-US,en. With the C locale, LANGUAGE has no effect.
test.each([
  { LANG: 'de_DE.UTF-8', LANGUAGE: '', languages: 'de-DE,de,en-US,en' },
  { LANG: 'ru_RU.UTF-8', LANGUAGE: 'fr:de', languages: 'fr,de,ru-RU,ru,en-US,en' },
  { LANG: 'C.UTF-8', LANGUAGE: 'de', languages: 'en-US,en' },
])('`navigator.languages` follows LANG=$LANG and LANGUAGE=$LANGUAGE', async ({ languages, ...locales }) => {
  expect(await look(locales, (page) => page.evaluate(() => navigator.languages.join()))).toBe(languages);
});

test.each<Record<string, string>>([{}, { LANG: 'C' }, { LC_ALL: 'C' }])(
  'a file keeps its name and content with the locale %o',
  async (locales) => {
    const file = await look(locales, async (page, folder) => {
      const path = join(folder, 'Übersicht….txt');
      writeFileSync(path, 'Text');
      await page.setContent('<input type="file">');
      const devTools = await page.context().newCDPSession(page);
      const { root } = await devTools.send('DOM.getDocument');
      const { nodeId } = await devTools.send('DOM.querySelector', { nodeId: root.nodeId, selector: 'input' });
      // Passes only the path, so the browser itself has to open a file with a non-ASCII name. The
      // size 4, for "Text", shows that it did.
      await devTools.send('DOM.setFileInputFiles', { files: [path], nodeId });
      return page.evaluate(() => {
        const chosen = document.querySelector('input')?.files?.[0];
        return `${chosen?.name}: ${chosen?.size}`;
      });
    });
    expect(file).toBe('Übersicht….txt: 4');
  },
);

test('a full disk prevents only the first start of the browser, and its preferences stay intact', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'quorvanel-full-'));
  const preferences = join(folder, 'Default', 'Preferences');
  const launch = async () => {
    const browser = launchBrowser(folder, [...HEADLESS_FLAGS, debugPortFlag(0)]);
    await findAddress(browser);
    browser.kill();
    await once(browser, 'exit');
  };
  // Writing to `/dev/full` fails with ENOSPC. The second call needs the link of the first to be
  // gone, because `symlinkSync` throws if the path exists.
  const fillDisk = () => {
    symlinkSync('/dev/full', `${preferences}.new`);
    vi.stubEnv('TMPDIR', '/dev/full'); // no folder can be created here
  };
  onTestFinished(() => void vi.unstubAllEnvs());

  mkdirSync(join(folder, 'Default'));
  fillDisk();
  await expect(launch()).rejects.toThrow('ENOSPC');
  await launch();
  fillDisk();
  await launch();
  expect(JSON.parse(readFileSync(preferences, 'utf8'))).toMatchObject({ download: { prompt_for_download: true } });
  rmSync(folder, { recursive: true, force: true, maxRetries: 3 });
});
