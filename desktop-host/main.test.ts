import { expect, onTestFinished, test, vi } from 'vitest';
import { startCloud } from '../local-cloud/startCloud';
import { createMainWindowBridge, MAIN_WINDOW_CALLS } from './bridges/mainWindowBridge';
import { createMascotBridge } from './bridges/mascotBridge';
import { POPUP_CALLS } from './bridges/popupBridge';
import { createTestFolder, reversingEncryption } from './database/openTestProfile.testing';
import type { BridgeLink, ChannelHandler, Platform } from './platform/platform';
import { routeToCloud, SESSION_KEY, signUp } from './profile/startTestHost.testing';
import { createSessionStorage } from './session/sessionStorage';

const handlers = new Map<string, ChannelHandler>();
vi.mock('./platform/startPlatform', () => ({ startPlatform: () => platform }));
vi.mock('./windows/hostWindows', async (importOriginal) => ({
  ...(await importOriginal<object>()),
  createHostWindows: () => ({ get: () => undefined, onCreated() {}, close() {}, show() {}, send() {} }),
}));

let platform: Platform;

test('every channel that a page can call has a handler after startup', async () => {
  const cloud = await startCloud();
  onTestFinished(() => cloud.close());
  routeToCloud(cloud);
  const userDataFolder = createTestFolder();
  const { session } = await signUp(cloud, 'anna@example.org');
  createSessionStorage(userDataFolder, reversingEncryption).writeSessionStorage({ [SESSION_KEY]: session });

  const done = async () => {};
  const handle = (channel: string, handler: ChannelHandler) => void handlers.set(channel, handler);
  platform = {
    app: { userDataFolder, hasInstanceLock: true, on() {}, whenReady: done },
    ipc: { handle, on: handle },
    stringEncryption: reversingEncryption,
    screen: { on() {}, canShowTransparency: async () => true },
    power: { on() {} },
    hasScreenReader: async () => false,
    session: () => ({ handleScheme() {}, setPermissions: done, clearStorage: done }),
    showTrayIcon: async () => ({ updateMenu() {} }),
    asksForShortcuts: async () => false,
    registerShortcut: async () => ({ keys: 'Alt+Space' }),
    updater: null,
  } as Partial<Record<keyof Platform, unknown>> as Platform;
  await import('./main');

  await vi.waitFor(() => expect(handlers.has('db:projects:list')).toBe(true));
  const unanswered = callableChannels().filter((channel) => !handlers.has(channel));
  expect(unanswered).toEqual([]);
});

/** Returns the channels that a bridge passes on by name, and those behind its other members. */
function callableChannels(): string[] {
  const channels = new Set(Object.keys({ ...POPUP_CALLS, ...MAIN_WINDOW_CALLS }));
  const link: BridgeLink = {
    invoke(channel) {
      channels.add(channel);
      return new Promise(() => {});
    },
    send: (channel) => void channels.add(channel),
    on: () => () => {},
  };
  for (const bridge of [createMainWindowBridge(link), createMascotBridge(link)]) {
    const { invoke: _invoke, on: _on, ...members } = { invoke: undefined, on: undefined, ...bridge };
    for (const member of Object.values<unknown>(members)) {
      if (typeof member === 'function') member(new Uint8Array(), '', '');
    }
  }
  return [...channels];
}
