import type { HostTexts } from './hostTexts';
import type { MenuCommand, Platform } from './platform/platform';
import type { HostWindows } from './windows/hostWindows';

/** Shows the app's icon in the tray. Without a tray the app runs as well. Answers how to show what its menu has become. */
export function showTray(host: {
  platform: Pick<Platform, 'app' | 'showTrayIcon'>;
  windows: Pick<HostWindows, 'show'>;
  /** A PNG file. */
  icon: string;
  getTexts(): HostTexts;
  toggleQuickAsk(): void;
  getQuickAskKeys(): string | null;
  /** Absent while there is no mascot to show. */
  showMascot?(): void;
}): { update(): void } {
  const { platform, windows, icon, getTexts, toggleQuickAsk, getQuickAskKeys, showMascot } = host;

  // The mascot keeps the app running after the main window has closed.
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
