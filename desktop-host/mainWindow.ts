import type { MainWindowLeaseGuard } from './mainWindowLease';
import { openExternalUrl } from './navigation';
import type { AppWindow, Platform } from './platform/platform';
import { isTrustedEntryUrl, type TrustedEntry } from './trustedEntry';
import { restoreMainWindowBounds, trackMainWindowState } from './windowState';

export interface MainWindowHost {
  platform: Platform;
  /** What the window shows. */
  entryUrl: string;
  trustedEntry: TrustedEntry;
  mainLease: MainWindowLeaseGuard;
  /** Source text of the bridge script. */
  bridge: string;
  icon: string;
}

/** Its page's access to the local profile ends whenever the page navigates, crashes or closes. */
export function createMainWindow(host: MainWindowHost): AppWindow {
  const { platform, trustedEntry, mainLease } = host;
  const { userDataFolder } = platform.app;
  const { isMaximized, ...bounds } = restoreMainWindowBounds(userDataFolder, platform.screen.displays);
  const window = platform.createWindow({
    ...bounds,
    minWidth: 860,
    minHeight: 560,
    icon: host.icon,
    bridge: host.bridge,
  });
  trackMainWindowState(window, userDataFolder);

  window.on('first-paint', () => {
    if (isMaximized) window.maximize();
    window.show();
  });

  const { page } = window;
  page.on('new-window-requested', (url) => openExternalUrl(platform, url));
  page.guardNavigation((url) => {
    if (isTrustedEntryUrl(url, trustedEntry)) return true;
    openExternalUrl(platform, url);
    return false;
  });
  page.on('navigation-started', () => mainLease.revoke());
  page.on('crashed', () => mainLease.revoke());
  window.on('closed', () => mainLease.revoke());

  page.loadUrl(host.entryUrl);
  return window;
}
