import type { HostTexts } from './hostTexts';
import type { MenuCommand, Platform } from './platform/platform';
import { EFFECTS_INTERVAL_MS } from './popups/mascot';

/**
 * Shows the app's icon in the tray, if the desktop has one. Call `update` when the menu's texts or shortcut have
 * changed.
 */
export function showTray(host: {
  platform: Pick<Platform, 'app' | 'screen' | 'showTrayIcon'>;
  /** A PNG file. */
  icon: string;
  getTexts(): HostTexts;
  toggleQuickAsk(): void;
  bringUpMainWindow(): void;
  getQuickAskKeys(): string | null;
  showMascot(): void;
}): { update(): void } {
  const { platform, icon, getTexts, toggleQuickAsk, bringUpMainWindow, getQuickAskKeys, showMascot } = host;

  /** The mascot needs transparent windows. */
  let hasMascot = false;

  function getMenu(): MenuCommand[] {
    const texts = getTexts();
    return [
      { label: texts.quickAsk, shortcut: getQuickAskKeys() ?? undefined, run: toggleQuickAsk },
      { label: texts.show, run: bringUpMainWindow },
      ...(hasMascot ? [{ label: 'Desktop Zibbo', run: showMascot }] : []),
      'separator',
      { label: texts.quit, shortcut: 'Ctrl+Q', run: () => platform.app.quit() },
    ];
  }
  const shown = platform.showTrayIcon({ tooltip: 'Quorvanel', icon, getMenu, onClick: bringUpMainWindow });
  shown.catch((error: unknown) => {
    console.warn('[main] Could not show the tray icon:', error);
  });
  const update = () => void shown.then(({ updateMenu }) => updateMenu()).catch(() => {});

  async function lookForEffects(): Promise<void> {
    hasMascot = await platform.screen.canShowTransparency().catch(() => false);
    if (hasMascot) update();
    else setTimeout(lookForEffects, EFFECTS_INTERVAL_MS).unref();
  }
  void lookForEffects();
  return { update };
}
