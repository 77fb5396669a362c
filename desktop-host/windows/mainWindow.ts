import type { AppWindow } from '../platform/platform';
import { isTrustedEntryUrl } from '../trustedEntry';
import { limitRestarts } from './limitRestarts';
import { openExternalUrl } from './navigation';
import type { PageOptions, WindowHost, WindowKind } from './windowKind';
import { FRAME_HEIGHT, restoreMainWindowBounds, trackMainWindowState } from './windowState';

const MIN_SIZE = { width: 860, height: 560 };

export const mainWindow: WindowKind = { bridge: 'mainWindow', create: createMainWindow };

/** Creates the main window. Its page loses access to the local profile when it navigates, crashes or closes. */
function createMainWindow(
  { platform, trustedEntry, mainLease, icon, isHeadless }: WindowHost,
  pageOptions: PageOptions,
): AppWindow {
  const { userDataFolder } = platform.app;
  const { displays } = platform.screen;
  const { isMaximized, ...bounds } = restoreMainWindowBounds(userDataFolder, displays);
  // Otherwise the composer at the bottom of the window would be out of reach on a small, scaled screen.
  const room = displays[0]?.workArea ?? MIN_SIZE;
  const minWidth = Math.min(MIN_SIZE.width, room.width);
  const minHeight = Math.min(MIN_SIZE.height, room.height - FRAME_HEIGHT);
  const window = platform.createWindow({ ...pageOptions, ...bounds, minWidth, minHeight, icon });
  // Without a display, the bounds are not the user's choice. Those from the desktop stay saved for the next start there.
  if (!isHeadless) trackMainWindowState(window, userDataFolder, isMaximized);
  if (isMaximized) window.on('first-paint', () => window.maximize());

  const { page } = window;
  page.on('new-window-requested', (url) => openExternalUrl(platform, url));
  page.guardNavigation((url) => {
    // The other windows' pages have the same URL with a `window` parameter. A link in a PDF file could lead there.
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
