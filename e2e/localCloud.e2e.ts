/*
 * These tests start local clouds directly, without the app, and check which data, port and
 * lifetime each has. The helper that opens a cloud first reserves a port for a folder, then hands
 * the listening socket to the cloud, and returns functions that send requests to it, close it or
 * crash it. A plain TCP server plays a foreign program and records what reaches it. Whatever a
 * test opens is put on a shared list, which is emptied after the test. The last test starts the
 * whole app and watches the fixed port.
 */
import { execFileSync } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync } from 'node:fs';
import { type AddressInfo, createServer, type Server } from 'node:net';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { afterEach, expect, test } from 'vitest';
import { BrowserProcess } from '../desktop-host/platform/browserProcess';
import { HEADLESS_FLAGS } from '../desktop-host/platform/launchBrowser.mjs';
import { openCloudPort, startLocalCloud } from '../scripts/startLocalCloud.mjs';
import { createFolder, startApp } from './app';

// The clouds start as in the app. Its browser has a rule that leads to them from the fixed address in the build.

const ends: (() => unknown)[] = [];
// The splice empties the list before anything is closed, so the next test starts with none of
// these entries. They are closed one after another, in the order in which they were opened.
afterEach(async () => {
  for (const end of ends.splice(0)) await end();
});

async function open(name: string, { cloudOf, parent = createFolder() }: { cloudOf?: string; parent?: string } = {}) {
  const folder = join(parent, name);
  mkdirSync(folder, { recursive: true });
  // The port is open before the cloud process exists, so its number can be read here and a request
  // can connect at once.
  const door = await openCloudPort(folder);
  if (!door) throw new Error('This build has no local cloud');
  const { port } = door.address() as AddressInfo;
  const cloud = startLocalCloud(door, folder, cloudOf);
  const close = async () => {
    // A cloud that has already exited makes kill return false. This lets a test close a cloud
    // itself: the second call after the test does not wait for an exit event that has already
    // passed.
    if (cloud.kill()) await once(cloud, 'exit');
  };
  ends.push(close);
  const ask = async (path: string, body: object) => {
    const reply = await fetch(`http://127.0.0.1:${port}/auth/v1${path}`, {
      method: 'POST',
      body: JSON.stringify(body),
    });
    return reply.status;
  };
  // This kills the children of the started process, not that process itself. The call throws if
  // there is no child to kill.
  const crash = () => execFileSync('pkill', ['-KILL', '-P', String(cloud.pid)]);
  return { folder, port, close, crash, ask };
}

const MARA = { email: 'mara@example.com', password: 'correct horse battery' };
const SIGN_IN = '/token?grant_type=password';

/** Simulates another program on this machine that listens for requests to the cloud. */
async function eavesdrop(port: number): Promise<{ server: Server; heard: string[] }> {
  const heard: string[] = [];
  const server = createServer((caller) =>
    caller.on('error', () => {}).on('data', (bytes) => heard.push(String(bytes))),
  );
  ends.push(() => server.close());
  // If the port is taken, the server emits an error instead, which makes this wait reject. The
  // tests below rely on that rejection.
  await once(server.listen(port, '127.0.0.1'), 'listening');
  return { server, heard };
}

test('each folder has a cloud of its own, and an app can share that of another folder', async () => {
  const first = await open('first');
  const second = await open('second');
  expect(await first.ask('/signup', MARA)).toBe(200);
  // The same account is refused here because it was created in the other folder's cloud.
  expect(await second.ask(SIGN_IN, MARA)).toBe(400);

  const guest = await open('guest', { cloudOf: first.folder });
  expect(await guest.ask(SIGN_IN, MARA)).toBe(200);
  // The guest has no data of its own to fall back on: once the first cloud has closed, its
  // requests fail outright instead of getting a status.
  await first.close();
  await expect(guest.ask(SIGN_IN, MARA)).rejects.toThrow();
});

test('a restarted cloud has the same port and data, and another port if that one is taken', async () => {
  const parent = createFolder();
  const first = await open('app', { parent });
  expect(await first.ask('/signup', MARA)).toBe(200);
  await first.close();
  const again = await open('app', { parent });
  expect(again.port).toBe(first.port);
  expect(await again.ask(SIGN_IN, MARA)).toBe(200);
  await again.close();

  // The listener takes the old port while no cloud runs, so the next cloud has to move. The
  // sign-in must still work there, and nothing may be sent to the old port.
  const { heard } = await eavesdrop(first.port);
  const last = await open('app', { parent });
  expect(await last.ask(SIGN_IN, MARA)).toBe(200);
  expect(heard).toEqual([]);
});

test('a crashed cloud restarts, and no other program can take its port in the meantime', async () => {
  const cloud = await open('app');
  cloud.crash();
  // There is no wait between the crash and this attempt, so it falls into the time of the restart.
  // The request below then has to be answered on the same port.
  await expect(eavesdrop(cloud.port)).rejects.toThrow('EADDRINUSE');
  expect(await cloud.ask('/signup', MARA)).toBe(200);
});

test('the cloud exits after its browser, which could send the session to the next program on its port', async () => {
  const parent = createFolder();
  const earlier = await open('app', { parent });
  const cloud = await open('app', { parent });
  const folder = join(cloud.folder, 'browser');
  const browser = await BrowserProcess.start({ folder, flags: HEADLESS_FLAGS, onLaunch() {} });
  // This close finishes although the browser of the folder still runs, so the wait is expected of
  // the later cloud alone.
  await earlier.close();
  const closed = cloud.close();
  // A closed cloud would win the race with undefined. The timer's value shows that it was still
  // open after 500 ms, and the sign-up that it still answers requests.
  expect(await Promise.race([closed, setTimeout(500, 'open')])).toBe('open');
  expect(await cloud.ask('/signup', MARA)).toBe(200);
  await browser.quit();
  await closed;
});

test('the app sends nothing to the port that is fixed in its build', async ({ skip }) => {
  // The port may be in use on a developer's machine. The test is then skipped, as it could not
  // hear what is sent there.
  const { heard } = await eavesdrop(8080).catch(() => skip('Another program of this machine listens there'));
  const { page } = await startApp({ signedInAs: MARA.email });
  await page.getByRole('button', { name: 'mara' }).waitFor();
  expect(heard).toEqual([]);
});
