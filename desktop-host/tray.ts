import type { LocaleInfo } from '../common/locales';
import type { Platform, TrayMenuItem } from './platform/platform';
import { TRAY_TEXTS } from './trayTexts';
import type { HostWindows } from './windows/hostWindows';

/** Shows the app's icon in the tray. Without a tray the app runs as well. */
export function showTray(host: {
  platform: Pick<Platform, 'app' | 'showTrayIcon'>;
  windows: Pick<HostWindows, 'show'>;
  /** A PNG file. */
  icon: string;
  /** Of the interface. */
  getLocale(): LocaleInfo['code'];
  toggleQuickAsk(): void;
  /** Absent while there is no mascot to show. */
  showMascot?(): void;
}): void {
  const { platform, windows, icon, getLocale, toggleQuickAsk, showMascot } = host;

  // The mascot keeps the app running after the main window has closed.
  const showMainWindow = () => windows.show('main');

  function getMenu(): TrayMenuItem[] {
    const texts = TRAY_TEXTS[getLocale()];
    return [
      { label: texts.quickAsk, shortcut: 'Alt+Space', run: toggleQuickAsk },
      { label: texts.show, run: showMainWindow },
      ...(showMascot ? [{ label: 'Desktop Zibbo', run: showMascot }] : []),
      'separator',
      { label: texts.quit, shortcut: 'Control+Q', run: () => platform.app.quit() },
    ];
  }
  platform.showTrayIcon({ tooltip: 'Quorvanel', icon, getMenu, onClick: showMainWindow }).catch((error: unknown) => {
    console.warn('[main] Could not show the tray icon:', error);
  });
}
