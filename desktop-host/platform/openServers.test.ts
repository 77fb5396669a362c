import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type Browser, chromium, type Frame, type Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { startProviderServer, text } from '../../src/chat/providers/providerServer.testing';
import type { AppWindow, Platform } from './platform';
import { startPlatform } from './startPlatform';

const folder = mkdtempSync(join(tmpdir(), 'quorvanel-servers-'));
let platform: Platform;
let window: AppWindow;
let tools: Browser;
let page: Page;
let server: Awaited<ReturnType<typeof startProviderServer>>;

beforeAll(async () => {
  server = await startProviderServer();
  platform = startPlatform({ appName: 'Servers test', userDataFolder: folder, headless: true, debugPort: 0 });
  await platform.app.whenReady();
  platform.session().handleScheme('quorvanel', async ({ url }) => {
    if (url.endsWith('/without-phrase')) return new Response('', { status: 599 });
    const html = url.endsWith('/index.html') ? '<h1>App</h1><iframe src="/frame.html"></iframe>' : '<p>Frame</p>';
    return new Response(html, { headers: { 'content-type': 'text/html' } });
  });
  window = platform.createWindow({ width: 400, height: 300, bridge: '' });
  const painted = new Promise<void>((resolve) => window.on('first-paint', resolve));
  window.page.loadUrl('quorvanel://app/index.html');
  await painted;
  tools = await chromium.connectOverCDP(platform.app.debugAddress as string);
  const pages = tools.contexts().flatMap((context) => context.pages());
  page = pages.find((candidate) => candidate.url().includes('/index.html')) as Page;
});

afterAll(async () => {
  await tools?.close();
  await server.close();
  const exit = vi.spyOn(process, 'exit').mockReturnValue(undefined as never);
  platform?.app.exit(0);
  await vi.waitFor(() => expect(exit).toHaveBeenCalled());
  rmSync(folder, { recursive: true, force: true });
});

/** Returns the chunks of the response, or the error. */
function ask(frame: Page | Frame, url: string): Promise<string[] | string> {
  return frame.evaluate(async (address) => {
    try {
      const headers = { authorization: 'Bearer key', 'content-type': 'application/json', 'x-user-agent': 'Test/1' };
      const body = JSON.stringify({ model: 'm', messages: [], stream: true });
      const reply = await fetch(`${address}/chat/completions`, { method: 'POST', headers, body });
      const pieces: string[] = [];
      const reader = (reply.body as ReadableStream<Uint8Array>).getReader();
      for (let next = await reader.read(); !next.done; next = await reader.read()) {
        pieces.push(new TextDecoder().decode(next.value));
      }
      return pieces;
    } catch (error) {
      return String(error);
    }
  }, url);
}

test('a page can read the stream of an opened server that refuses pages, but frames inside it cannot', async () => {
  const refused = 'TypeError: Failed to fetch';
  expect(await ask(page, server.urlOf('qwen'))).toBe(refused);

  await window.page.openServers([server.urlOf('qwen')]);
  server.reply(text('One'), 300, text('Two'), 300, text('Three'));
  const pieces = await ask(page, server.urlOf('qwen'));
  expect(pieces).toHaveLength(3);
  expect(server.requests.at(-1)?.headers).toMatchObject({ authorization: 'Bearer key', 'user-agent': 'Test/1' });
  expect(server.requests.at(-1)?.headers).not.toHaveProperty('origin');

  expect(await ask(page, server.urlOf('volcengine'))).toBe(refused);
  const frame = page.frames().find((it) => it.url().endsWith('/frame.html')) as Frame;
  expect(await ask(frame, server.urlOf('qwen'))).toBe(refused);
  // The page can still read the responses of servers that allow it.
  expect(await ask(page, server.urlOf('mistral'))).toHaveLength(1);
});

test('unusual status codes reach the page, and a response that the browser refuses fails the request', async () => {
  await window.page.openServers([server.urlOf('qwen')]);
  const statusOf = (url: string) =>
    page.evaluate((address) => fetch(address).then((reply) => reply.status, String), url);
  for (const status of [498, 499, 520, 529]) {
    server.answer(status, { error: 'Overloaded' });
    expect(await statusOf(`${server.urlOf('qwen')}/models`)).toBe(status);
  }
  expect(await statusOf('/without-phrase')).toBe('TypeError: Failed to fetch');
});
