import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { createTestFolder } from '../database/openTestProfile.testing';
import { Emitter } from '../platform/emitter';
import type { AppWindow, PageEvents, Platform, WindowEvents, WindowOptions } from '../platform/platform';
import { createHostWindows } from './hostWindows';

let opened: ReturnType<typeof createWindow>[];
let windows: ReturnType<typeof createHostWindows>;

beforeEach(() => {
  opened = [];
  const bridgesFolder = join(createTestFolder(), 'bridges');
  mkdirSync(bridgesFolder);
  for (const name of ['mainWindow', 'popup']) writeFileSync(join(bridgesFolder, `${name}.js`), `// ${name}`);
  const platform = {
    app: { userDataFolder: bridgesFolder },
    screen: { displays: [] },
    createWindow(options: WindowOptions) {
      opened.push(createWindow(options));
      return opened.at(-1) as unknown as AppWindow;
    },
  } as unknown as Platform;
  windows = createHostWindows({
    platform,
    bridgesFolder,
    entryUrl: 'quorvanel://app/index.html',
    trustedEntry: { kind: 'packaged-app', entryUrl: 'quorvanel://app/index.html' },
    mainLease: { revoke: () => {} } as never,
    icon: '',
  });
});

function createWindow(options: WindowOptions) {
  const methods = { show: vi.fn(), restore: vi.fn(), setFaded: vi.fn() };
  const page = Object.assign(new Emitter<PageEvents>(), {
    isDestroyed: false,
    loadUrl: vi.fn(),
    guardNavigation: vi.fn(),
    send: vi.fn(),
  });
  return Object.assign(new Emitter<WindowEvents>(), methods, { options, page, isDestroyed: false, isMinimized: false });
}

test('a window loads the page of its name over the bridge of its kind, and exists once at a time', () => {
  const quickAsk = windows.getOrCreate('quick-ask');
  expect(windows.getOrCreate('quick-ask')).toBe(quickAsk);
  expect(opened[0]?.options).toMatchObject({ bridge: '// popup', partition: 'quorvanel-aux' });
  expect(opened[0]?.page.loadUrl).toHaveBeenCalledWith('quorvanel://app/index.html?window=quick-ask');

  opened[0]?.emit('closed');
  expect(windows.get('quick-ask')).toBeUndefined();
  expect(windows.getOrCreate('quick-ask')).not.toBe(quickAsk);
});

test('a new window appears once it has painted, and comes back however it was put away', () => {
  windows.show('main');
  const [main] = opened;
  expect(main?.show).not.toHaveBeenCalled();
  main?.emit('first-paint');
  expect(main?.show).toHaveBeenCalledOnce();

  Object.assign(main ?? {}, { isMinimized: true });
  windows.show('main');
  expect(opened).toHaveLength(1);
  expect(main?.restore).toHaveBeenCalledOnce();
  expect(main?.setFaded).toHaveBeenCalledWith(false);
  expect(main?.show).toHaveBeenCalledTimes(2);
});

test('a page hears what it was sent while it loaded, in order, and nobody hears what was sent to a missing window', () => {
  windows.send('main', 'desktop-zibbo:open-settings');
  windows.getOrCreate('main');
  const page = opened[0]?.page;
  windows.send('main', 'desktop-zibbo:size-changed', 200);
  page?.emit('navigation-started', '');
  windows.send('main', 'desktop-zibbo:size-changed', 240);
  expect(page?.send).not.toHaveBeenCalled();
  page?.emit('loaded');
  windows.send('main', 'desktop-zibbo:enabled-changed', true);
  expect(page?.send.mock.calls).toEqual([
    ['desktop-zibbo:size-changed', 200],
    ['desktop-zibbo:size-changed', 240],
    ['desktop-zibbo:enabled-changed', true],
  ]);
});
