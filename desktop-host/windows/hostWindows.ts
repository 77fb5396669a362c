import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Carrying, HostEvents } from '../../common/bridge/channels';
import type { WindowName } from '../../common/bridge/payloads';
import type { AppWindow } from '../platform/platform';
import { mainWindow } from './mainWindow';
import { mascotWindow } from './mascotWindow';
import { modelPickerWindow } from './modelPickerWindow';
import { modelTooltipWindow } from './modelTooltipWindow';
import { quickAskWindow } from './quickAskWindow';
import type { WindowHost, WindowKind } from './windowKind';

/** Every window of the app. A new one begins with its line here and its file beside this one. */
const WINDOWS: Record<WindowName, WindowKind> = {
  main: mainWindow,
  'quick-ask': quickAskWindow,
  'model-dropdown': modelPickerWindow,
  'model-tooltip': modelTooltipWindow,
  'desktop-zibbo': mascotWindow,
};

/** The storage partitions that show pages of the app. */
export const WINDOW_PARTITIONS: ReadonlySet<string | undefined> = new Set(
  Object.values(WINDOWS).map(({ partition }) => partition),
);

/** The windows that know what the main window knows, as long as somebody is signed in there. */
export const POPUPS = (Object.keys(WINDOWS) as WindowName[]).filter((name) => WINDOWS[name].bridge === 'popup');

export type HostWindows = ReturnType<typeof createHostWindows>;

/** The app's windows by name. At most one of each exists at a time. */
export function createHostWindows(host: WindowHost & { entryUrl: string; bridgesFolder: string }) {
  const windows = new Map<WindowName, AppWindow>();
  /** What pages that are still loading will have to be told. */
  const waitingEvents = new Map<AppWindow, (() => void)[]>();
  const creationListeners: [name: WindowName, prepare: (window: AppWindow) => void][] = [];

  function get(name: WindowName): AppWindow | undefined {
    const window = windows.get(name);
    return window && !window.isDestroyed && !window.page.isDestroyed ? window : undefined;
  }

  function create(name: WindowName): AppWindow {
    const { bridge, partition, create } = WINDOWS[name];
    const window = create(host, {
      bridge: readFileSync(join(host.bridgesFolder, `${bridge}.js`), 'utf8'),
      partition,
    });
    windows.set(name, window);
    window.on('closed', () => {
      waitingEvents.delete(window);
      if (windows.get(name) === window) windows.delete(name);
    });

    const { page } = window;
    const waitForPage = () => waitingEvents.set(window, waitingEvents.get(window) ?? []);
    page.on('navigation-started', waitForPage);
    page.on('loaded', () => {
      const events = waitingEvents.get(window) ?? [];
      waitingEvents.delete(window);
      for (const send of events) send();
    });
    waitForPage();
    for (const [listenedName, prepare] of creationListeners) if (listenedName === name) prepare(window);
    page.loadUrl(pageUrl(host.entryUrl, name));
    return window;
  }

  return {
    get,

    /** The window, which is made and stays hidden when there is none yet. */
    getOrCreate: (name: WindowName): AppWindow => get(name) ?? create(name),

    /** Runs with each new window of the name, before its page loads. */
    onCreated(name: WindowName, prepare: (window: AppWindow) => void): void {
      creationListeners.push([name, prepare]);
    },

    /** Closes the window. From this moment on there is none, however long the desktop takes. */
    close(name: WindowName): void {
      const window = get(name);
      windows.delete(name);
      window?.close();
    },

    /** Brings the window to the front, whatever has become of it. A new one appears once it has something to show. */
    show(name: WindowName): void {
      const window = get(name);
      if (window) {
        window.setFaded(false);
        if (window.isMinimized) window.restore();
        if (window.page.isCrashed) window.page.reload();
        window.show();
      } else {
        const created = create(name);
        created.on('first-paint', () => created.show());
      }
    },

    /** Tells the window's page, once it has loaded. Without such a window nobody needs to know. */
    send<Event extends keyof HostEvents>(
      name: WindowName,
      event: Event,
      ...payload: Carrying<HostEvents[Event]>
    ): void {
      const window = get(name);
      if (!window) return;
      const send = () => window.page.send(event, ...payload);
      const waiting = waitingEvents.get(window);
      if (waiting) waiting.push(send);
      else send();
    },
  };
}

function pageUrl(entryUrl: string, name: WindowName): string {
  const url = new URL(entryUrl);
  if (name !== 'main') url.searchParams.set('window', name);
  return url.href;
}
