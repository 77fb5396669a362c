import type { Platform } from './platform/platform';

const SHORTCUT = 'Alt+Space';

/** Without the shortcut, Quick Ask is still in the tray. */
export async function registerQuickAskShortcut(
  platform: Pick<Platform, 'registerShortcut'>,
  toggleQuickAsk: () => void,
): Promise<void> {
  try {
    const isRegistered = await platform.registerShortcut(SHORTCUT, toggleQuickAsk);
    if (!isRegistered) console.warn(`[main] Failed to register global shortcut: ${SHORTCUT}`);
  } catch (error) {
    console.error('[main] Error registering Quick Ask global shortcut:', error);
  }
}
