import type { HostTexts } from './hostTexts';
import type { MenuCommand, Platform } from './platform/platform';
import type { HostWindows } from './windows/hostWindows';

/**
 * Shows the app's icon in the tray, if the desktop has one. Call `update` when the menu's texts or shortcut have
 * changed.
 */
export function showTray(host: {
  platform: Pick<Platform, 'app' | 'showTrayIcon'>;
  windows: Pick<HostWindows, 'show'>;
  /** A PNG file. */
  icon: string;
  getTexts(): HostTexts;
  toggleQuickAsk(): void;
  getQuickAskKeys(): string | null;
  /** Absent if the desktop has no transparent windows, which the mascot needs. */
  showMascot?(): void;
}): { update(): void } {
  const { platform, windows, icon, getTexts, toggleQuickAsk, getQuickAskKeys, showMascot } = host;

  // Creates the window if it is closed: the mascot keeps the app running without it.
  const showMainWindow = () => windows.show('main');

  function getMenu(): MenuCommand[] {
    const texts = getTexts();
    return [
      { label: texts.quickAsk, shortcut: getQuickAskKeys() ?? undefined, run: toggleQuickAsk },
      { label: texts.show, run: showMainWindow },
      ...(showMascot ? [{ label: 'Desktop Zibbo', run: showMascot }] : []),
      'separator',
      { label: texts.quit, shortcut: 'Ctrl+Q', run: () => platform.app.quit() },
    ];
  }
  const shown = platform.showTrayIcon({ tooltip: 'Quorvanel', icon, getMenu, onClick: showMainWindow });
  shown.catch((error: unknown) => {
    console.warn('[main] Could not show the tray icon:', error);
  });
  return { update: () => void shown.then(({ updateMenu }) => updateMenu()).catch(() => {}) };
}
