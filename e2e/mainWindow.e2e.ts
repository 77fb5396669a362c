/*
 * These tests examine the borders around the main window: which scripts run, what a page can ask
 * of the host, where links lead and what a page written by a model can reach. They share one
 * signed-in app, so each has to leave the page usable for the next. Many of them attempt something
 * forbidden from within the page, then compare what was reached, requested or logged with the
 * expected list. Where nothing should happen, a counterpart that must happen often shows that the
 * check can notice it.
 */
import { spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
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
  // @ts-expect-error: the types refuse it as well
  await expect(page.evaluate(() => window.desktopBridge?.invoke('screenshot:selection'))).rejects.toThrow(
    'IPC channel "screenshot:selection" is not allowed',
  );

  // An inline script runs at the moment it is appended and an empty frame has its window at once,
  // so both results can be read without waiting.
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

test('a reloaded page has no access to the profile until it is authorized again', async () => {
  const { page } = app;
  const listConversations = () => window.desktopBridge?.invoke('db:conversations:list');
  expect(await page.evaluate(listConversations)).toMatchObject({ success: true });

  // Runs before any script of the app.
  await page.addInitScript(() => {
    // The promise is stored on the window because the answer is needed from the earliest moment,
    // before the app can authorize itself. The evaluation below waits for that promise to settle.
    Object.assign(window, { firstAnswer: window.desktopBridge?.invoke('db:conversations:list') });
  });
  await page.reload();
  expect(await page.evaluate('firstAnswer')).toEqual({
    success: false,
    error: 'Local profile access has not been authorized',
  });

  // The button shows that the app has signed in again. The change of the hash then alters the
  // address without loading a document, and access must survive that.
  await page.getByRole('button', { name: 'mara' }).waitFor();
  await page.evaluate(() => history.pushState(null, '', '#elsewhere'));
  expect(await page.evaluate(listConversations)).toMatchObject({ success: true });
});

test('the browser saves no text that is typed into a field', async () => {
  const { page, userDataFolder } = app;
  const isSaved = (text: string) => {
    // For example, "Not" becomes the pattern "N.o.t", in which each dot stands for the second byte
    // of a character. Grep exits with 0 only if it finds a match.
    const pattern = [...text].join('.'); // two bytes for each character
    return spawnSync('grep', ['-raqE', pattern, join(userDataFolder, 'browser/Default/Sessions')]).status === 0;
  };
  await page.evaluate(() => {
    // This value is set by a script and not typed, so the browser does save it. It serves as the
    // counterpart to the typed text.
    const untyped = Object.assign(document.createElement('textarea'), { value: 'Not typed' });
    document.body.replaceChildren(document.createElement('textarea'), untyped);
  });
  await page.locator('textarea').first().pressSequentially('A secret');
  // The order matters: once the untyped text is on the disk, the fields have been saved, and the
  // lack of the typed text means something. Checked first, it could merely not have been written
  // yet.
  await expect.poll(() => isSaved('Not typed')).toBe(true);
  expect(isSaved('A secret')).toBe(false);
  // The body was replaced above, so the reload brings the app's page back for the next tests.
  await page.reload();
});

test('external links open in the browser and do not change the document', async () => {
  const { page } = app;
  await page.evaluate(() => {
    // This mark is lost when a new document is loaded. Finding it at the end proves that none of
    // the navigations took place.
    Object.assign(window, { isSameDocument: true });
    window.open('https://example.com/new-window');
    window.open('mailto:someone@example.com');
    location.href = 'https://example.com/page';
  });
  // The links are sorted because they may arrive in either order. Since the whole list is
  // compared, a mail link that was opened would fail here too.
  await expect
    .poll(() => app.openedLinks().sort())
    .toEqual(['https://example.com/new-window', 'https://example.com/page']);
  await page.evaluate(() => {
    // This address belongs to the app itself but names another window. The main window must not
    // turn into it.
    location.href = '/index.html?window=quick-ask';
  });
  const refused = ['mailto:someone@example.com', 'quorvanel://app/index.html?window=quick-ask'];
  for (const url of refused) {
    await expect.poll(() => app.output()).toContain(`[main] Blocked unsafe external navigation: ${url}`);
  }
  expect(await page.evaluate('isSameDocument')).toBe(true);
});

test('a web page written by a model can access neither the app nor its bridge', async () => {
  const { page } = app;
  const reached = await page.evaluate(() => {
    localStorage.ofTheApp = 'a secret';
    // Shown in the same way as in HtmlArtifactPreview. The script reports what it could access.
    const frame = document.createElement('iframe');
    // Without "allow-same-origin", the frame gets an origin of its own. That is what cuts it off
    // from the storage and the document of the page around it.
    frame.sandbox.add('allow-scripts');
    frame.src = '/html-preview.html';
    // An attempt counts as a success if it does not throw. That is why some read a property of the
    // result: when no matching name is found, reading the length of undefined throws, and the
    // attempt counts as failed.
    const attempts = `{
      'own bridge': () => window.desktopBridge.getPlatform(),
      'line to the host': () => Object.getOwnPropertyNames(window).find((name) => /^(binding|receiver)_/.test(name)).length,
      'bridge of the app': () => parent.desktopBridge.getPlatform(),
      'page of the app': () => parent.document.body.innerHTML,
      'storage of the app': () => localStorage.ofTheApp.length,
      'window of the app': () => { top.location.href = 'https://example.org'; },
    }`;
    // The result is posted after the request for a file has ended either way, so that this attempt
    // is part of the list as well.
    const html = `<script>
      const attempts = ${attempts};
      const reached = Object.keys(attempts).filter((name) => { try { attempts[name](); return true; } catch { return false; } });
      fetch('/index.html').then((reply) => reply.text()).then(() => reached.push('files of the app'), () => {})
        .then(() => parent.postMessage({ reached }, '*'));
    </script>`;
    return new Promise<string[]>((resolve) => {
      // The listener is in place before the frame is added, so the report cannot arrive unheard.
      addEventListener('message', ({ data }) => resolve(data.reached));
      frame.onload = () => frame.contentWindow?.postMessage({ html, isComplete: true }, '*');
      document.body.append(frame);
    });
  });
  expect(reached).toEqual([]);
  // The page of the app still has its bridge, so the empty list above is not due to a bridge that
  // is missing everywhere.
  expect(await page.evaluate(() => window.desktopBridge?.getPlatform())).toBe('linux');
});

test('a web page written by a model can call no server on this machine', async () => {
  const { page } = app;
  const requests: (string | undefined)[] = [];
  const server = createServer(({ url }, response) => {
    requests.push(url);
    // The server permits requests from any origin. An absent request can therefore not be
    // explained by the server's own refusal.
    response.setHeader('access-control-allow-origin', '*').end();
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  await page.evaluate(
    async (port) => {
      const frame = document.createElement('iframe');
      frame.sandbox.add('allow-scripts');
      frame.src = '/html-preview.html';
      // Each call waits for the next load of the same frame. The calls have to match the documents
      // in turn: the empty preview, the written page and what follows its navigation.
      const loaded = () => new Promise((resolve) => frame.addEventListener('load', resolve, { once: true }));
      document.body.append(frame);
      await loaded();
      // The navigation comes last because it ends the document and with it the other attempts. It
      // waits until each of them has succeeded or failed, and until the page itself has loaded.
      const html = `<script>
        const server = '127.0.0.1:${port}';
        const ended = (target) => new Promise((resolve) => { target.onload = target.onerror = target.onopen = resolve; });
        const image = new Image();
        image.src = 'http://' + server + '/image';
        const script = document.createElement('script');
        script.src = 'http://' + server + '/script';
        document.head.append(script);
        const call = fetch('http://' + server + '/fetch', { method: 'POST', body: 'x' });
        const socket = new WebSocket('ws://' + server + '/socket');
        Promise.allSettled([call, ended(socket), ended(image), ended(script), ended(window)])
          .then(() => setTimeout(() => { location.href = 'http://' + server + '/page'; }));
      </script>`;
      frame.contentWindow?.postMessage({ html, isComplete: true }, '*');
      await loaded(); // the written page
      await loaded(); // whatever is shown instead of the server's page
    },
    (server.address() as AddressInfo).port,
  );
  // The address is recorded before the server answers, so even a request whose reply the page
  // could not read would show up here.
  expect(requests).toEqual([]);
  server.close();
});
