import type { AppWindow } from '../platform/platform';
import { isTrustedEntryUrl } from '../trustedEntry';
import { limitRestarts } from './limitRestarts';
import { openExternalUrl } from './navigation';
import type { PageOptions, WindowHost, WindowKind } from './windowKind';
import { restoreMainWindowBounds, trackMainWindowState } from './windowState';

const MIN_SIZE = { width: 860, height: 560 };
/** More than any desktop puts around a window. */
const FRAME_HEIGHT = 48;

export const mainWindow: WindowKind = { bridge: 'mainWindow', create: createMainWindow };

/** Its page's access to the local profile ends whenever the page navigates, crashes or closes. */
function createMainWindow(
  { platform, trustedEntry, mainLease, icon }: WindowHost,
  pageOptions: PageOptions,
): AppWindow {
  const { userDataFolder } = platform.app;
  const { displays } = platform.screen;
  const { isMaximized, ...bounds } = restoreMainWindowBounds(userDataFolder, displays);
  // On a small screen that is enlarged, the lower end, where one writes, would be out of reach.
  const room = displays[0]?.workArea ?? MIN_SIZE;
  const minWidth = Math.min(MIN_SIZE.width, room.width);
  const minHeight = Math.min(MIN_SIZE.height, room.height - FRAME_HEIGHT);
  const window = platform.createWindow({ ...pageOptions, ...bounds, minWidth, minHeight, icon });
  trackMainWindowState(window, userDataFolder);
  if (isMaximized) window.on('first-paint', () => window.maximize());

  const { page } = window;
  page.on('new-window-requested', (url) => openExternalUrl(platform, url));
  page.guardNavigation((url) => {
    // The pages of the other windows have the same address, but for a parameter. A link in a PDF file can lead there.
    if (isTrustedEntryUrl(url, trustedEntry) && !new URL(url).searchParams.has('window')) return true;
    openExternalUrl(platform, url);
    return false;
  });
  page.on('navigation-started', () => mainLease.revoke());
  const mayRestart = limitRestarts();
  page.on('crashed', () => {
    mainLease.revoke();
    console.error('[main] The page of the main window has crashed');
    if (mayRestart()) page.reload();
  });
  window.on('closed', () => mainLease.revoke());
  return window;
}
