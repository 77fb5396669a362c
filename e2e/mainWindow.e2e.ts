import { beforeAll, expect, test } from 'vitest';
import { type RunningApp, startApp } from './app';

let app: RunningApp;
beforeAll(async () => {
  app = await startApp({ signedInAs: 'mara@example.com' });
  await app.page.getByRole('button', { name: 'mara' }).waitFor();
});

test('the page gets the bridge of its window, and only scripts of the app run', async () => {
  const { page } = app;
  expect(await page.evaluate(() => ({ ...document.documentElement.dataset }))).toMatchObject({
    appShell: 'chat',
    runtime: 'desktop',
    platform: 'linux',
  });
  await expect(page.evaluate(() => window.desktopBridge?.invoke('screenshot:selection'))).rejects.toThrow(
    'IPC channel "screenshot:selection" is not allowed',
  );

  const { ranInlineScript, frameHasBridge } = await page.evaluate(() => {
    const script = document.createElement('script');
    script.textContent = 'document.body.dataset.inline = "ran"';
    const frame = document.createElement('iframe');
    document.body.append(script, frame);
    return {
      ranInlineScript: 'inline' in document.body.dataset,
      frameHasBridge: frame.contentWindow?.desktopBridge !== undefined,
    };
  });
  expect({ ranInlineScript, frameHasBridge }).toEqual({ ranInlineScript: false, frameHasBridge: false });
});

test('reloading the page ends its access to the profile until it has said again whose it is', async () => {
  const { page } = app;
  const listConversations = () => window.desktopBridge?.invoke('db:conversations:list');
  expect(await page.evaluate(listConversations)).toMatchObject({ success: true });

  // Asks before any script of the app can.
  await page.addInitScript(() => {
    Object.assign(window, { firstAnswer: window.desktopBridge?.invoke('db:conversations:list') });
  });
  await page.reload();
  expect(await page.evaluate('firstAnswer')).toEqual({
    success: false,
    error: 'Local profile access has not been authorized',
  });

  await page.getByRole('button', { name: 'mara' }).waitFor();
  await page.evaluate(() => history.pushState(null, '', '#elsewhere'));
  expect(await page.evaluate(listConversations)).toMatchObject({ success: true });
});

test('links to the outside open in the browser and leave the document alone', async () => {
  const { page } = app;
  await page.evaluate(() => {
    Object.assign(window, { isSameDocument: true });
    window.open('https://example.com/new-window');
    window.open('mailto:someone@example.com');
    location.href = 'https://example.com/page';
  });
  await expect
    .poll(() => app.openedLinks().sort())
    .toEqual(['https://example.com/new-window', 'https://example.com/page']);
  expect(await page.evaluate('isSameDocument')).toBe(true);
  expect(app.output()).toContain('[main] Blocked unsafe external navigation: mailto:someone@example.com');
});
