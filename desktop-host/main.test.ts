import { expect, onTestFinished, test, vi } from 'vitest';
import { startCloud } from '../local-cloud/startCloud';
import type { Calls, PageMessages } from './bridges/channels';
import { createMainWindowBridge, MAIN_WINDOW_CALLS } from './bridges/mainWindowBridge';
import { createMascotBridge } from './bridges/mascotBridge';
import { POPUP_CALLS } from './bridges/popupBridge';
import { createTestFolder, reversingEncryption } from './database/openTestProfile.testing';
import type { BridgeLink, ChannelHandler, Platform } from './platform/platform';
import { routeToCloud, SESSION_KEY, signUp } from './profile/startTestHost.testing';
import { createSessionStorage } from './session/sessionStorage';

/** The channels of windows that are still to come. */
const WITHOUT_HANDLER: (keyof Calls | keyof PageMessages)[] = [
  'desktop-zibbo:update-preferences',
  'desktop-zibbo:reset-position',
  'desktop-zibbo:update-activity',
  'desktop-zibbo:consume-pending-activity',
  'desktop-zibbo:get-activity',
  'desktop-zibbo:get-layout',
  'desktop-zibbo:drag-start',
  'desktop-zibbo:drag-move',
  'desktop-zibbo:drag-end',
  'desktop-zibbo:set-mouse-passthrough',
  'desktop-zibbo:open-activity',
  'desktop-zibbo:stop-activity',
  'desktop-zibbo:set-quick-ask-visible',
  'desktop-zibbo:focus-quick-ask',
  'desktop-zibbo:send-quick-ask',
  'desktop-zibbo:show-context-menu',
];

const handlers = new Map<string, ChannelHandler>();
vi.mock('./platform/startPlatform', () => ({ startPlatform: () => platform }));
vi.mock('./windows/hostWindows', async (importOriginal) => ({
  ...(await importOriginal<object>()),
  createHostWindows: () => ({ get: () => undefined, onCreated() {}, close() {}, show() {}, send() {} }),
}));

let platform: Platform;

test('whatever a page may call, the started host answers', async () => {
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
    session: () => ({ handleScheme() {}, setPermissions: done, clearStorage: done }),
    showTrayIcon: done,
    registerShortcut: async () => true,
    updater: null,
  } as Partial<Record<keyof Platform, unknown>> as Platform;
  await import('./main');

  await vi.waitFor(() => expect(handlers.has('db:projects:list')).toBe(true));
  const unanswered = callableChannels().filter((channel) => !handlers.has(channel));
  expect(new Set(unanswered)).toEqual(new Set(WITHOUT_HANDLER));
});

/** Those that a bridge passes on by name, and those behind its other members. */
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
