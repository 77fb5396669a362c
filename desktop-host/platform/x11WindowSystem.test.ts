import { setTimeout } from 'node:timers/promises';
import { afterAll, beforeAll, expect, test } from 'vitest';
import x11, { type XServer } from 'x11';
import type { PageTarget } from './pageTargets';
import { startDisplay } from './startDisplay.testing';
import { X11WindowSystem } from './x11WindowSystem';
import { XDisplay } from './xDisplay';

let stopDisplay: () => void;
const system = new X11WindowSystem('Window test', XDisplay.connect);

beforeAll(async () => {
  stopDisplay = await startDisplay();
  await system.connect();
});
afterAll(() => {
  system.close();
  stopDisplay();
});

test('a window is adopted however late the browser says that it is its own', async () => {
  const { client, screen } = await new Promise<XServer>((resolve) => {
    x11.createClient({ display: process.env.DISPLAY as string }, (_error, display) => resolve(display));
  });
  function openWindow(): number {
    const id = client.AllocID();
    client.CreateWindow(id, screen[0]?.root as number, 0, 0, 100, 100, 0, 0, 0, 0, {});
    return id;
  }
  function describeWindow(id: number, pid: number): void {
    client.InternAtom(false, '_NET_WM_PID', (_error, atom) => {
      client.ChangeProperty(0, id, atom, client.atoms.CARDINAL as number, 32, [pid]);
    });
    client.InternAtom(false, 'WM_WINDOW_ROLE', (_error, atom) => {
      client.ChangeProperty(0, id, atom, client.atoms.STRING as number, 8, Buffer.from('pop-up'));
    });
  }

  system.expectBrowser(4711);
  const target = {} as PageTarget;
  const adopting = system.adoptWindow(async () => target);
  const foreign = openWindow();
  const own = openWindow();
  await setTimeout(300);
  describeWindow(foreign, 99);
  describeWindow(own, 4711);
  expect(await adopting).toEqual({ target, native: expect.objectContaining({ id: own }) });
  client.terminate();
});
