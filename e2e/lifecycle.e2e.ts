/*
 * These tests check how the app starts, ends and survives the loss of one of its processes. They
 * start the real app in a temporary folder and use that folder's path to find its processes in the
 * system's process list. A test ends the app through the page, through the keyboard or with a
 * signal, then looks at the exit code of the host, the processes that remain or the files left
 * behind. Some start the app a second time in the same folder, to see what was kept.
 */
import { execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { closePageBy, createFolder, type RunningApp, startApp } from './app';

/** Counts the processes that use the app's folder: its host and its browser. */
function countProcesses(userDataFolder: string): number {
  // Each line of this output is the full command line of one process, so the folder is found
  // wherever it is passed as an argument. The call to ps does not name the folder and therefore
  // does not count itself.
  const commands = execFileSync('ps', ['-eo', 'args'], { encoding: 'utf8' }).split('\n');
  return commands.filter((command) => command.includes(userDataFolder)).length;
}

/** The browser's renderers may exit a moment after it. */
const expectNoProcess = (userDataFolder: string) => expect.poll(() => countProcesses(userDataFolder)).toBe(0);

/** Resolves to the exit code of the host. */
async function killBrowser({ page, ended }: Pick<RunningApp, 'page' | 'ended'>): Promise<number | null> {
  const session = await page.context().browser()?.newBrowserCDPSession();
  // A missing browser or session leaves an empty list here, so both cases end in the error below
  // and not in a kill of an undefined process id.
  const { processInfo = [] } = (await session?.send('SystemInfo.getProcessInfo')) ?? {};
  const browser = processInfo.find(({ type }) => type === 'browser');
  if (!browser) throw new Error('The browser names no process of its own');
  process.kill(browser.id, 'SIGKILL');
  return ended();
}

test('closing the main window quits the app, which keeps the place that the window has on a desktop', async () => {
  const userDataFolder = createFolder();
  const stateFile = join(userDataFolder, 'window-state.json');
  // The comparison at the end is between whole strings. Even if the app writes the file anew, the
  // order of the keys and the lack of spaces must stay as they are here.
  const onSecondDisplay = '{"x":1920,"y":0,"width":1500,"height":1040,"isMaximized":false}';
  writeFileSync(stateFile, onSecondDisplay);
  const app = await startApp({ userDataFolder });
  await app.page.close();
  expect(await app.ended()).toBe(0);
  expect(readFileSync(stateFile, 'utf8')).toBe(onSecondDisplay);
  await expectNoProcess(app.userDataFolder);
});

test('Ctrl+Q quits the app', async () => {
  const app = await startApp();
  await app.page.getByRole('heading', { name: 'Sign In', exact: true }).waitFor();
  await closePageBy(app.page.keyboard.press('Control+q'));
  expect(await app.ended()).toBe(0);
});

test('a second start exits and leaves the first one alone', async () => {
  const app = await startApp();
  const second = spawn(process.execPath, ['build/host/main.js', `--user-data=${app.userDataFolder}`, '--headless']);
  // The exit event carries a code and a signal: 0 and null mean that the second process ended by
  // itself, without an error or a kill.
  expect(await once(second, 'exit')).toEqual([0, null]);
  expect(await app.page.title()).toContain('Quorvanel');
});

test('a page that crashes leaves the app running', async () => {
  const app = await startApp();
  const session = await app.page.context().newCDPSession(app.page);
  // The wait begins before the crash is requested, as the event could otherwise pass unseen. The
  // request itself is not awaited, because a crashed page may never answer it, and its rejection
  // is swallowed so that it does not fail the run.
  const crashed = app.page.waitForEvent('crash');
  session.send('Page.crash').catch(() => {});
  await crashed;
  expect(await app.stop()).toBe(0);
});

test('the browser exits when its host is killed', async () => {
  const app = await startApp();
  // At least two processes must be found first. Otherwise the count of zero below would also pass
  // if the search never matched anything.
  expect(countProcesses(app.userDataFolder)).toBeGreaterThan(1);
  await app.stop('SIGKILL');
  await expectNoProcess(app.userDataFolder);
});

test('the host exits when its browser is killed', async () => {
  const app = await startApp();
  // Code 1 tells this end apart from a normal quit, which gives 0 in the tests above.
  expect(await killBrowser(app)).toBe(1);
  await expectNoProcess(app.userDataFolder);
});

test('a change of the sidebar is kept if the browser is killed right afterwards, and until the next change', async () => {
  const edgeOf = (page: Page) => page.getByRole('separator').first();
  const widthOf = (page: Page) => edgeOf(page).getAttribute('aria-valuenow');
  const { userDataFolder, cloud, page, ended } = await startApp({ signedInAs: 'mara@example.com' });
  for (let press = 1; press <= 9; press++) await edgeOf(page).press('ArrowRight');
  const chosen = await widthOf(page);
  await killBrowser({ page, ended });

  const later = await startApp({ userDataFolder, cloud });
  expect(await widthOf(later.page)).toBe(chosen);
  // This second change is checked with a reload and not a kill: the value from the earlier run
  // must not come back over the newer one.
  await edgeOf(later.page).press('ArrowRight');
  const next = await widthOf(later.page);
  expect(next).not.toBe(chosen);
  await later.page.reload();
  expect(await widthOf(later.page)).toBe(next);
});

test('the start fails if the development URL is not HTTP(S)', async () => {
  await expect(startApp({ env: { QUORVANEL_DEV_SERVER_URL: 'ftp://127.0.0.1/' } })).rejects.toThrow(
    'Desktop development URL must use HTTP(S)',
  );
});
