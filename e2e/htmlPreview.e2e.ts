/*
 * Loads the app's preview document in a sandboxed frame and hands it a page whose script tries to
 * get at the bridge, the document, the storage, the window and the files of the app. The script
 * reports by message the names of the attempts that succeeded, and the list must be empty.
 */
import { expect, test } from 'vitest';
import { startApp } from './app';

test('a page that a model wrote reaches neither the app nor its bridge', async () => {
  const { page } = await startApp();
  const reached = await page.evaluate(() => {
    // As HtmlArtifactPreview shows it. The script tells the names of what it could get at.
    const frame = document.createElement('iframe');
    // Without `allow-same-origin` the frame gets an opaque origin, which shuts it off from the
    // storage and the document of the app.
    frame.sandbox.add('allow-scripts');
    frame.src = '/html-preview.html';
    // An attempt counts as successful if it doesn't throw. That is why the second one reads
    // `.length`: if no such name is found, `find` returns undefined and the access throws.
    const attempts = `{
      'own bridge': () => window.desktopBridge.getPlatform(),
      'line to the host': () => Object.getOwnPropertyNames(window).find((name) => /^(binding|receiver)_/.test(name)).length,
      'bridge of the app': () => parent.desktopBridge.getPlatform(),
      'page of the app': () => parent.document.body.innerHTML,
      'storage of the app': () => localStorage.length,
      'window of the app': () => { top.location.href = 'https://example.org'; },
    }`;
    const html = `<script>
      const attempts = ${attempts};
      const reached = Object.keys(attempts).filter((name) => { try { attempts[name](); return true; } catch { return false; } });
      fetch('/index.html').then((reply) => reply.text()).then(() => reached.push('files of the app'), () => {})
        .then(() => parent.postMessage({ reached }, '*'));
    </script>`;
    return new Promise<string[]>((resolve) => {
      addEventListener('message', ({ data }) => resolve(data.reached));
      // The preview can receive the HTML only once it has loaded, and the handler is set before
      // the frame is added so that the event isn't missed.
      frame.onload = () => frame.contentWindow?.postMessage({ html, isComplete: true }, '*');
      document.body.append(frame);
    });
  });
  expect(reached).toEqual([]);
  // The bridge does answer the app itself, so the failed attempts in the frame weren't due to an
  // absent bridge.
  expect(await page.evaluate(() => window.desktopBridge?.getPlatform())).toBe('linux');
});
