import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs';
import { type Browser, chromium, type Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import type { AppWindow, Platform } from '../platform';
import { startPlatform } from '../startPlatform';
import { decodePng, encodePng } from './png';
import { startBus } from './startBus.testing';

const folder = mkdtempSync(join(tmpdir(), 'quorvanel-headless-'));
let desktop: Awaited<ReturnType<typeof startBus>>;
let platform: Platform;
let tools: Browser;
let page: Page;
let main: AppWindow;

beforeAll(async () => {
  desktop = await startBus();
  vi.stubEnv('DBUS_SESSION_BUS_ADDRESS', desktop.address);
  platform = startPlatform({ appName: 'Desktop test', userDataFolder: folder, headless: true, debugPort: 0 });
  await platform.app.whenReady();
  platform.session().handleScheme('quorvanel', async () => {
    const html = '<!doctype html><title>main</title><style>html { background: red }</style>';
    return new Response(html, { headers: { 'content-type': 'text/html' } });
  });
  await platform.session().setPermissions('quorvanel://app/', ['clipboard', 'notifications']);
  main = platform.createWindow({ x: 100, y: 50, width: 900, height: 600, bridge: '' });
  const painted = new Promise<void>((resolve) => main.on('first-paint', resolve));
  main.page.loadUrl('quorvanel://app/index.html');
  await painted;
  main.show();
  tools = await chromium.connectOverCDP(platform.app.debugAddress as string);
  page = tools.contexts().flatMap((context) => context.pages())[0] as Page;
});

afterAll(async () => {
  await tools?.close();
  const exit = vi.spyOn(process, 'exit').mockReturnValue(undefined as never);
  platform.app.exit(0);
  await vi.waitFor(() => expect(exit).toHaveBeenCalled());
  desktop.stop();
  rmSync(folder, { recursive: true, force: true, maxRetries: 3 });
});

test("the shortcut works in the app's own pages", async () => {
  let presses = 0;
  expect(await platform.registerShortcut({ id: 'open', description: 'Open', run: () => presses++ })).toEqual({
    keys: 'Alt+Space',
  });
  await page.keyboard.press('Alt+Space');
  await vi.waitFor(() => expect(presses).toBe(1));
  platform.unregisterShortcuts();
  await page.keyboard.press('Alt+Space');
  await page.keyboard.press('Space');
  expect(presses).toBe(1);
});

test('images and text are copied to the clipboard, and invalid images leave it unchanged', async () => {
  const orange = Buffer.from([0, 90, 255, 255]);
  await platform.clipboard.writeImage(await encodePng({ width: 1, height: 1, pixels: orange }));
  await expect(platform.clipboard.writeImage(Buffer.from('no picture'))).rejects.toThrow();
  const pixel = await page.evaluate(async () => {
    const [item] = await navigator.clipboard.read();
    const picture = await createImageBitmap((await item?.getType('image/png')) as Blob);
    const context = new OffscreenCanvas(1, 1).getContext('2d') as OffscreenCanvasRenderingContext2D;
    context.drawImage(picture, 0, 0);
    return [...context.getImageData(0, 0, 1, 1).data];
  });
  expect(pixel).toEqual([255, 90, 0, 255]);

  await platform.clipboard.writeText('/tmp/my "shot".png');
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe('/tmp/my "shot".png');
});

test("the desktop shows a page's notification, and the page gets its click and close events", async () => {
  const shown: unknown[] = [];
  const path = '/org/freedesktop/Notifications';
  const name = 'org.freedesktop.Notifications';
  const service = await desktop.offer(
    name,
    path,
    {
      Notify: (appName: string, _replaced: number, _icon: string, title: string, body: string) => {
        shown.push([appName, title, body]);
        return 42;
      },
      CloseNotification: (id: number) => service.sendSignal(path, name, 'NotificationClosed', 'uu', [id, 3]),
    },
    {
      name,
      methods: {
        Notify: ['susssasa{sv}i', 'u', ['app', 'id', 'icon', 'title', 'body', 'actions', 'hints', 'time'], ['id']],
        CloseNotification: ['u', '', ['id'], []],
      },
    },
  );
  await page.evaluate(() => {
    const notification = new Notification('Reply', { body: '1 < 2 & 3' });
    const events: string[] = [];
    notification.onshow = () => events.push('show');
    notification.addEventListener('close', () => events.push('close'));
    notification.onclick = () => {
      events.push('click');
      notification.close();
    };
    Object.assign(globalThis, { events });
  });
  await vi.waitFor(() => expect(shown).toEqual([['Desktop test', 'Reply', '1 &lt; 2 &amp; 3']]));
  await vi.waitFor(async () => expect(await page.evaluate('events')).toEqual(['show']));
  main.hide();
  service.sendSignal(path, name, 'ActionInvoked', 'us', [42, 'default']);
  await vi.waitFor(async () => expect(await page.evaluate('events')).toEqual(['show', 'click', 'close']));
  expect(main.isFocused).toBe(true);
});

test('a screenshot contains the visible windows at their positions', async () => {
  const [display] = platform.screen.displays;
  const { width, height, pixels } = decodePng(await platform.screen.capture(display as never));
  const redAt = (x: number, y: number) => pixels[(y * width + x) * 4 + 2];
  expect([width, height]).toEqual([1600, 1000]);
  expect([redAt(99, 60), redAt(101, 60), redAt(990, 640), redAt(1001, 640)]).toEqual([0, 255, 255, 0]);
});

test('a document is printed without running its scripts or waiting for an image that never loads', async () => {
  const silent = createServer(() => {}).listen(0, '127.0.0.1');
  await once(silent, 'listening');
  const { port } = silent.address() as AddressInfo;
  const html = `<h1>Käse</h1><img src="http://127.0.0.1:${port}/"><script>document.body.textContent = 'ran'</script>`;
  const policy = "default-src 'none'; img-src http:; style-src 'unsafe-inline'";
  const pdf = await platform.printPdf(html, { policy, readyLimitMs: 500 });
  silent.closeAllConnections();
  silent.close();

  const document = await getDocument({ data: new Uint8Array(pdf) }).promise;
  const printed = await document.getPage(1);
  const { items } = await printed.getTextContent();
  expect(items.map((item) => 'str' in item && item.str).join('')).toBe('Käse');
  const { width, height } = printed.getViewport({ scale: 25.4 / 72 });
  expect([Math.round(width), Math.round(height)]).toEqual([210, 297]);
});
