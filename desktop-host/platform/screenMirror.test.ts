import { afterEach, expect, test, vi } from 'vitest';
import { HeadlessDesktop } from './desktop/headlessDesktop';
import type { DevToolsSession } from './devTools';
import { ScreenMirror } from './screenMirror';

afterEach(() => {
  vi.useRealTimers();
});

test('new displays are found even if the browser knows them only after a second', async () => {
  vi.useFakeTimers();
  const sizes = { left: 0, top: 0, width: 1600, height: 1000, availLeft: 0, availTop: 0, availWidth: 1600 };
  const laptop = { ...sizes, availHeight: 1000, devicePixelRatio: 1, id: 'laptop', isPrimary: true };
  let screenInfos = [laptop];
  const browser = { send: async () => ({ screenInfos }) } as unknown as DevToolsSession;
  const desktop = new HeadlessDesktop();
  const screen = new ScreenMirror(desktop);
  await screen.follow(browser);
  const changed = vi.fn();
  screen.on('changed', changed);

  screen.handleChange();
  await vi.advanceTimersByTimeAsync(900);
  expect(changed).not.toHaveBeenCalled();
  screenInfos = [laptop, { ...laptop, id: 'beamer', left: 1600, isPrimary: false }];
  await vi.advanceTimersByTimeAsync(100);
  const ids = () => screen.displays.map(({ id }) => id);
  expect(ids()).toEqual(['laptop', 'beamer']);
  expect(changed).toHaveBeenCalledOnce();

  // The browser still reports the previous primary display.
  Object.assign(desktop, { primaryCorner: async () => ({ x: 1600, y: 0 }) });
  screen.handleChange();
  await vi.advanceTimersByTimeAsync(0);
  expect(ids()).toEqual(['beamer', 'laptop']);
});
