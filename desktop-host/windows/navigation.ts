import type { AppWindow, Platform } from '../platform/platform';
import { isHttpUrl, isTrustedEntryUrl, type TrustedEntry } from '../trustedEntry';

/** Opens an outside link in the system's browser. Nothing but http(s) ever leaves the app. */
export function openExternalUrl(platform: Pick<Platform, 'openExternal'>, url: string): void {
  if (!isHttpUrl(url)) {
    console.warn('[main] Blocked unsafe external navigation:', url);
    return;
  }
  platform.openExternal(url).catch((error: unknown) => {
    console.warn('[main] Could not open external navigation:', error);
  });
}

/** Keeps a popup or the mascot on its own document. These windows have no links to the outside. */
export function guardWindowNavigation(window: AppWindow, label: string, trustedEntry: TrustedEntry): void {
  window.page.guardNavigation((url) => {
    if (isTrustedEntryUrl(url, trustedEntry)) return true;
    console.warn(`[main] Blocked ${label} navigation:`, url);
    return false;
  });
}
