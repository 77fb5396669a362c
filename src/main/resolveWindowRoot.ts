import type { ComponentType } from 'react';
import { showLastTheme } from '../foundation/theme';

/** Loads the root component of this window, and nothing that only other windows need. */
export async function resolveWindowRoot(): Promise<ComponentType> {
  markMainWindow();
  const { App } = await import('../shell/App');
  return App;
}

/** Stylesheets and stores read these marks as soon as they load. */
function markMainWindow(): void {
  const { dataset } = document.documentElement;
  dataset.appShell = 'chat';
  showLastTheme();
  if (window.desktopBridge) {
    dataset.runtime = 'desktop';
    dataset.platform = window.desktopBridge.getPlatform();
  }
}
