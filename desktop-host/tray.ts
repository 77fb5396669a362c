import type { HostTexts } from './hostTexts';
import type { MenuCommand, Platform } from './platform/platform';

/**
 * Shows the app's icon in the tray, if the desktop has one. Call `update` when the menu's texts or shortcut have
 * changed.
 */
export function showTray(host: {
  platform: Pick<Platform, 'app' | 'showTrayIcon'>;
  /** A PNG file. */
  icon: string;
  getTexts(): HostTexts;
  toggleQuickAsk(): void;
  bringUpMainWindow(): void;
  getQuickAskKeys(): string | null;
  /** Absent if the desktop has no transparent windows, which the mascot needs. */
  showMascot?(): void;
}): { update(): void } {
  const { platform, icon, getTexts, toggleQuickAsk, bringUpMainWindow, getQuickAskKeys, showMascot } = host;

  function getMenu(): MenuCommand[] {
    const texts = getTexts();
    return [
      { label: texts.quickAsk, shortcut: getQuickAskKeys() ?? undefined, run: toggleQuickAsk },
      { label: texts.show, run: bringUpMainWindow },
      ...(showMascot ? [{ label: 'Desktop Zibbo', run: showMascot }] : []),
      'separator',
      { label: texts.quit, shortcut: 'Ctrl+Q', run: () => platform.app.quit() },
    ];
  }
  const shown = platform.showTrayIcon({ tooltip: 'Quorvanel', icon, getMenu, onClick: bringUpMainWindow });
  shown.catch((error: unknown) => {
    console.warn('[main] Could not show the tray icon:', error);
  });
  return { update: () => void shown.then(({ updateMenu }) => updateMenu()).catch(() => {}) };
}
