import type { Platform, TrayMenuItem } from './platform/platform';
import type { HostWindows } from './windows/hostWindows';

/** Shows the app's icon in the tray. Without a tray the app runs as well. */
export function showTray(host: {
  platform: Pick<Platform, 'app' | 'showTrayIcon'>;
  windows: Pick<HostWindows, 'get' | 'show'>;
  /** A PNG file. */
  icon: string;
  toggleQuickAsk(): void;
  /** Absent while there is no mascot to show. */
  showMascot?(): void;
}): void {
  const { platform, windows, icon, toggleQuickAsk, showMascot } = host;

  function showMainWindow(): void {
    if (windows.get('main')) windows.show('main');
  }

  const menu: TrayMenuItem[] = [
    { label: 'Quick Ask', shortcut: 'Alt+Space', run: toggleQuickAsk },
    { label: 'Show Quorvanel', run: showMainWindow },
    ...(showMascot ? [{ label: 'Desktop Zibbo', run: showMascot }] : []),
    'separator',
    { label: 'Quit', shortcut: 'Control+Q', run: () => platform.app.quit() },
  ];
  platform.showTrayIcon({ tooltip: 'Quorvanel', icon, menu, onClick: showMainWindow }).catch((error: unknown) => {
    console.warn('[main] Could not show the tray icon:', error);
  });
}
