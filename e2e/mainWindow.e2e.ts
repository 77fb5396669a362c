import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { beforeAll, expect, test } from 'vitest';
import { type RunningApp, startApp } from './app';

let app: RunningApp;
beforeAll(async () => {
  app = await startApp();
});

test('shows the entry document with its bridge and its content policy', async () => {
  const { page } = app;
  await expect.poll(() => page.locator('#root').innerText()).not.toBe('');
  expect(await page.evaluate(() => ({ ...document.documentElement.dataset }))).toMatchObject({
    appShell: 'chat',
    runtime: 'desktop',
    platform: 'linux',
  });
  const answer = page.evaluate(() => window.desktopBridge?.invoke('screenshot:selection'));
  await expect(answer).rejects.toThrow('IPC channel "screenshot:selection" is not allowed');

  const ranInlineScript = await page.evaluate(() => {
    const script = document.createElement('script');
    script.textContent = 'document.body.dataset.inline = "ran"';
    document.body.append(script);
    return 'inline' in document.body.dataset;
  });
  expect(ranInlineScript).toBe(false);
});

test('keeps its document when a link leads outside, and opens the link in the browser', async () => {
  const { page } = app;
  await page.evaluate(() => {
    document.title = 'still here';
    window.open('https://example.com/new-window');
    window.open('mailto:someone@example.com');
    location.href = 'https://example.com/page';
  });
  await expect
    .poll(() => app.openedLinks().sort())
    .toEqual(['https://example.com/new-window', 'https://example.com/page']);
  expect(await page.title()).toBe('still here');
  expect(app.output()).toContain('[main] Blocked unsafe external navigation: mailto:someone@example.com');
});

test('a second start ends itself and leaves the first one alone', async () => {
  const second = spawn(process.execPath, ['build/host/main.js', `--user-data=${app.userDataFolder}`, '--headless']);
  expect(await once(second, 'exit')).toEqual([0, null]);
  expect(await app.page.title()).toBe('still here');
});
