import { type ChildProcess, spawn } from 'node:child_process';
import { randomInt } from 'node:crypto';
import { once } from 'node:events';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { vi } from 'vitest';
import x11, { type TestExtension, type XServer } from 'x11';
import { reply, XDisplay } from './xDisplay';

/**
 * Starts a virtual X server and makes this process use it. With `isDesktop`, also starts a window manager and a
 * compositor. Returns a function that stops everything.
 */
export async function startDisplay({ isDesktop = false } = {}): Promise<() => void> {
  const { display, server } = await startServer();
  process.env.DISPLAY = display;
  if (!isDesktop) return () => server.kill();

  const folder = mkdtempSync(join(tmpdir(), 'quorvanel-desktop-'));
  const settings = join(folder, 'rc.xml');
  // By default, the window manager uses these keys itself.
  const altSpace = /<keybind key="A-space">.*?<\/keybind>/s;
  writeFileSync(settings, readFileSync('/etc/xdg/openbox/rc.xml', 'utf8').replace(altSpace, ''));
  // Without a real screen, newer compositors stop in the middle of a change and leave parts of it unpainted.
  const compositorSettings = join(folder, 'picom.conf');
  writeFileSync(compositorSettings, 'frame-pacing = false; vsync = false; use-damage = false;');
  const programs: ChildProcess[] = [
    spawn('openbox', ['--config-file', settings], { stdio: 'ignore' }),
    spawn('picom', ['--backend', 'xrender', '--config', compositorSettings], { stdio: 'ignore' }),
  ];
  const connection = await XDisplay.connect();
  const hasManager = async () => (await connection.property(connection.root, '_NET_WORKAREA')).length > 0;
  await vi.waitUntil(async () => (await connection.hasCompositor()) && (await hasManager()));
  const stopClock = startClock(connection);
  return () => {
    stopClock();
    for (const program of [...programs, server]) program.kill();
    rmSync(folder, { recursive: true, force: true, maxRetries: 3 });
  };
}

/**
 * Redraws a pixel regularly, because newer compositors paint some changes only together with the next one. On a real
 * desktop, there always is a next one.
 */
function startClock(display: XDisplay): () => void {
  const { client, root } = display;
  const clock = client.AllocID();
  client.CreateWindow(clock, root, 0, 0, 1, 1, 0, 0, 1, 0, { overrideRedirect: 1, backgroundPixel: 0 });
  client.MapWindow(clock);
  const timer = setInterval(() => client.ClearArea(clock, 0, 0, 1, 1, 0), 50);
  return () => {
    clearInterval(timer);
    display.close();
  };
}

async function startServer(): Promise<{ display: string; server: ChildProcess }> {
  for (let attempt = 1; attempt <= 5; attempt++) {
    // Random, because servers that look for a free number at the same time can remove each other's socket.
    const display = `:${randomInt(100, 59_000)}`;
    // Without `-noreset`, it refuses connections for a moment after its last client has disconnected.
    const server = spawn('Xvfb', [display, '-noreset', '-displayfd', '3', '-screen', '0', '1600x1000x24'], {
      stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
    });
    const isReady = once(server.stdio[3] as NodeJS.ReadableStream, 'data').then(() => true);
    const hasEnded = once(server, 'exit').then(() => false); // the number is taken
    if (await Promise.race([isReady, hasEnded])) return { display, server };
  }
  throw new Error('Xvfb ends instead of starting');
}

const KEYSYMS = {
  Alt: 0xffe9,
  Control: 0xffe3,
  Backspace: 0xff08,
  Enter: 0xff0d,
  Escape: 0xff1b,
  Down: 0xff54,
  Right: 0xff53,
  Home: 0xff50,
  End: 0xff57,
  F10: 0xffc7,
  F11: 0xffc8,
  NumLock: 0xff7f,
  Space: 0x20,
};
type Key = keyof typeof KEYSYMS | (string & {});
const [KEY_PRESS, KEY_RELEASE, BUTTON_PRESS, BUTTON_RELEASE, MOTION] = [2, 3, 4, 5, 6] as const;

/** Simulates keyboard and mouse input on the display that was started last. */
export async function connectUser() {
  const server = await reply<XServer>((done) => x11.createClient({ display: process.env.DISPLAY as string }, done));
  const { client, min_keycode: first, max_keycode: last } = server;
  const root = server.screen[0]?.root as number;
  const xtest = await reply<TestExtension>((done) => client.require('xtest', done));
  const symbols = await reply<number[][]>((done) => client.GetKeyboardMapping(first, last - first + 1, done));

  function keycodeOf(key: string): number {
    const symbol = KEYSYMS[key as keyof typeof KEYSYMS] ?? key.charCodeAt(0);
    return first + symbols.findIndex((list) => list.includes(symbol));
  }
  function move(x: number, y: number): void {
    xtest.FakeInput(MOTION, 0, 0, root, x, y);
  }
  return {
    /** Presses the keys together, then releases them. A letter means its key. */
    press(...keys: Key[]): void {
      this.hold(...keys);
      this.release(...keys.reverse());
    },
    hold(...keys: Key[]): void {
      for (const key of keys) xtest.FakeInput(KEY_PRESS, keycodeOf(key), 0, root, 0, 0);
    },
    release(...keys: Key[]): void {
      for (const key of keys) xtest.FakeInput(KEY_RELEASE, keycodeOf(key), 0, root, 0, 0);
    },
    /** Moves the mouse there. Resolves to the top-level window that would get a click. */
    async pointAt(x: number, y: number): Promise<number> {
      move(x, y);
      return (await reply<{ child: number }>((done) => client.QueryPointer(root, done))).child;
    },
    /** Presses the mouse button at the first position and releases it at the last. */
    drag(...places: [x: number, y: number][]): void {
      for (const [index, place] of places.entries()) {
        move(...place);
        if (index === 0) xtest.FakeInput(BUTTON_PRESS, 1, 0, root, 0, 0);
      }
      xtest.FakeInput(BUTTON_RELEASE, 1, 0, root, 0, 0);
    },
    leave(): void {
      client.on('error', () => {}); // the display may have closed already
      client.terminate();
    },
  };
}
