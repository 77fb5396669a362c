import type { BrowserWindow } from '../browserWindow';
import type { BridgeLink, Ipc, WindowOptions, WindowPage } from '../platform';
import type { Notifications } from './notifications';

const SHOW_NOTIFICATION = 'platform:show-notification';
const CLOSE_NOTIFICATION = 'platform:close-notification';
const NOTIFICATION_EVENT = 'platform:notification-event';
const MOVE_WINDOW = 'platform:move-window';
const FILE_DIALOG = 'platform:file-dialog';
/** Sent by every visible page after the user has changed the scale of the display. */
export const SCALE_CHANGED = 'platform:scale-changed';

interface PageNotification {
  /** The number that the page has given to the notification. */
  id: number;
  title: string;
  body: string;
  /** What a click does. Some desktops show a button with this text. */
  openLabel: string;
  isSilent: boolean;
}

type NotificationEvent = 'show' | 'click' | 'close' | 'error';

/**
 * Returns the script for the start of a window's bridge. It makes the desktop do what browsers usually do for pages: it
 * shows notifications, drags popups, and saves no texts of fields.
 */
export function pageServicesScript({ kind = 'normal' }: WindowOptions): string {
  const channels = [SHOW_NOTIFICATION, CLOSE_NOTIFICATION, NOTIFICATION_EVENT].map((name) => JSON.stringify(name));
  const ownServices =
    kind === 'normal'
      ? `(${replaceNotifications})(hostLink, ${channels});
        (${reportFileDialogs})((isOpen) => hostLink.send('${FILE_DIALOG}', isOpen));`
      : `(${dragByRegions})((x, y) => hostLink.send(${JSON.stringify(MOVE_WINDOW)}, x, y));`;
  return `(${followScale})(() => hostLink.send('${SCALE_CHANGED}'));(${leaveFieldsUnsaved})();${ownServices}`;
}

export interface OwnedWindow {
  window: BrowserWindow;
  options: WindowOptions;
}

/** The host's side of `pageServicesScript`. */
export function registerPageServices(
  ipc: Ipc,
  notifications: Notifications,
  findWindow: (page: WindowPage) => OwnedWindow | undefined,
): void {
  /** The desktop's ids of open notifications, by the page and the page's number. */
  const shown = new Map<string, number>();

  ipc.on(SHOW_NOTIFICATION, async ({ page }, notification) => {
    const owner = findWindow(page);
    if (!owner) return;
    const { id, title, body, openLabel, isSilent } = notification as PageNotification;
    const key = `${page.id} ${id}`;
    const report = (event: NotificationEvent) => page.send(NOTIFICATION_EVENT, id, event);
    try {
      const desktopId = await notifications.show({
        title: String(title),
        body: String(body),
        openLabel: String(openLabel),
        icon: owner.options.icon ?? '',
        isSilent: Boolean(isSilent),
        onClick() {
          owner.window.show(); // pages can't focus their own window
          report('click');
        },
        onClose() {
          shown.delete(key);
          report('close');
        },
      });
      shown.set(key, desktopId);
      report('show');
    } catch {
      report('error');
    }
  });
  ipc.on(CLOSE_NOTIFICATION, ({ page }, id) => {
    const desktopId = shown.get(`${page.id} ${id}`);
    if (desktopId !== undefined) notifications.close(desktopId);
  });
  ipc.on(FILE_DIALOG, ({ page }, isOpen) => findWindow(page)?.window.handleFileDialog(isOpen === true));
  ipc.on(MOVE_WINDOW, ({ page }, x, y) => {
    const owner = findWindow(page);
    if (owner?.options.kind === 'popup' && Number.isFinite(x) && Number.isFinite(y)) {
      owner.window.setBounds({ x: x as number, y: y as number });
    }
  });
}

/**
 * Runs in the page. Replaces the browser's notifications, which show the name of the browser and the URL of the page.
 */
function replaceNotifications(
  hostLink: BridgeLink,
  showChannel: string,
  closeChannel: string,
  eventChannel: string,
): void {
  const { Notification: BrowserNotification } = globalThis;
  const open = new Map<number, EventTarget>();
  // Starts with the time, so that numbers differ after a reload: notifications of the previous document may still be
  // open, and a click on one must not be reported for another.
  let lastId = Date.now();

  function report(id: number, type: NotificationEvent): void {
    const notification = open.get(id);
    if (!notification) return;
    if (type === 'close' || type === 'error') open.delete(id);
    const event = new Event(type);
    notification.dispatchEvent(event);
    (notification as never as Record<string, ((event: Event) => void) | null>)[`on${type}`]?.(event);
  }
  hostLink.on(eventChannel, report);

  function DesktopNotification(title: string, options: NotificationOptions = {}): object {
    const id = ++lastId;
    const { body = '', silent = false, data } = options;
    const notification = Object.assign(new EventTarget(), options, {
      title: String(title),
      onshow: null,
      onclick: null,
      onclose: null,
      onerror: null,
      close: () => hostLink.send(closeChannel, id),
    });
    open.set(id, notification);
    if (BrowserNotification.permission === 'granted') {
      const openLabel = data?.openLabel ?? '';
      hostLink.send(showChannel, { id, title: notification.title, body, openLabel, isSilent: Boolean(silent) });
    } else {
      queueMicrotask(() => report(id, 'error'));
    }
    return notification;
  }
  Object.defineProperties(DesktopNotification, {
    permission: { get: () => BrowserNotification.permission },
    requestPermission: { value: () => BrowserNotification.requestPermission() },
  });
  Object.defineProperty(globalThis, 'Notification', {
    value: DesktopNotification,
    configurable: true,
    writable: true,
  });
}

/** Runs in the page. The browser itself shows the dialog in which the user chooses files for a page. */
function reportFileDialogs(report: (isOpen: boolean) => void): void {
  for (const type of ['click', 'change', 'cancel']) {
    addEventListener(type, ({ target }) => {
      if (target instanceof HTMLInputElement && target.type === 'file') report(type === 'click');
    });
  }
}

/**
 * Runs in the page. Every few seconds, the browser saves the texts of fields without this attribute on the disk, to
 * restore them after a crash. They can be from anonymous chats.
 */
function leaveFieldsUnsaved(): void {
  addEventListener('focusin', ({ target }) => {
    if (target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement) target.autocomplete = 'off';
  });
}

/** Runs in the page. The zoom also changes the scale of a page. */
function followScale(report: () => void): void {
  const scale = matchMedia(`(resolution: ${devicePixelRatio}dppx)`);
  scale.addEventListener(
    'change',
    () => {
      report();
      followScale(report);
    },
    { once: true },
  );
}

/**
 * Runs in the page of a popup, which has no title bar. The page's styles define where the mouse can drag the window.
 */
function dragByRegions(moveWindow: (x: number, y: number) => void): void {
  /** From the window's corner to the pointer. */
  let grip: { x: number; y: number } | null = null;

  function regionOf(element: Element | null): string {
    if (!element) return 'none';
    const region = getComputedStyle(element).getPropertyValue('app-region');
    return region === 'drag' || region === 'no-drag' ? region : regionOf(element.parentElement);
  }
  addEventListener('pointerdown', (event) => {
    const target = event.target as Element;
    if (event.button !== 0 || regionOf(target) !== 'drag') return;
    grip = { x: event.screenX - screenX, y: event.screenY - screenY };
    target.setPointerCapture(event.pointerId);
  });
  addEventListener('pointermove', (event) => {
    if (grip) moveWindow(event.screenX - grip.x, event.screenY - grip.y);
  });
  for (const end of ['pointerup', 'pointercancel']) {
    addEventListener(end, () => {
      grip = null;
    });
  }
}
