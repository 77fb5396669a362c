import type { AppWindow, Platform } from '../platform/platform';
import { isHttpUrl, isTrustedEntryUrl, type TrustedEntry } from '../trustedEntry';

/** Opens an external link in the system's browser. Other URLs than http(s) are blocked. */
export function openExternalUrl(platform: Pick<Platform, 'openExternal'>, url: string): void {
  if (!isHttpUrl(url)) {
    console.warn('[main] Blocked unsafe external navigation:', url);
    return;
  }
  platform.openExternal(url).catch((error: unknown) => {
    console.warn('[main] Could not open external navigation:', error);
  });
}

/** Keeps a popup or the mascot on the app's page. These windows have no external links. */
export function guardWindowNavigation(window: AppWindow, label: string, trustedEntry: TrustedEntry): void {
  window.page.guardNavigation((url) => {
    if (isTrustedEntryUrl(url, trustedEntry)) return true;
    console.warn(`[main] Blocked ${label} navigation:`, url);
    return false;
  });
}
