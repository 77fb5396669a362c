import { existsSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { HostChannels } from './hostChannels';
import type { Platform } from './platform/platform';
import type { SignInEvents } from './popups/desktopSessionIpc';
import type { HostWindows } from './windows/hostWindows';

/** The preferred keys. `registerShortcut` falls back to others if the desktop or another program uses these. */
const SHORTCUT = 'Alt+Space';

/**
 * Registers the global shortcut for Quick Ask. Without it, Quick Ask still opens from the tray and the Shortcuts page.
 */
export function registerQuickAskShortcut(host: {
  platform: Pick<Platform, 'app' | 'asksForShortcuts' | 'registerShortcut'>;
  channels: Pick<HostChannels, 'answer'>;
  windows: Pick<HostWindows, 'send'>;
  session: SignInEvents;
  /** Returns the name of Quick Ask in the interface language. */
  getName(): string;
  toggleQuickAsk(): unknown;
  onKeysChange(): void;
}): { start(): void; getKeys(): string | null } {
  const { platform, channels, windows, session, getName, toggleQuickAsk, onKeysChange } = host;
  const access = { from: ['main'], label: 'Quick Ask shortcut' } as const;
  /** Exists if the user has refused the shortcut, so that the desktop doesn't ask again at every start. */
  const refusalFile = join(platform.app.userDataFolder, 'quick-ask-shortcut-refused');
  let hasStarted = false;
  let keys: string | null = null;

  async function register(): Promise<void> {
    if (hasStarted || existsSync(refusalFile)) return;
    hasStarted = true;
    try {
      // The desktop's question doesn't name the app, so the description does.
      const description = `Quorvanel: ${getName()}`;
      const answer = await platform.registerShortcut({ id: 'quick-ask', description, run: toggleQuickAsk });
      if (answer.keys === null) console.warn(`[main] Failed to register global shortcut: ${SHORTCUT}`);
      if (answer.keys === null && answer.isRefused) writeFileSync(refusalFile, '');
      keys = answer.keys;
      windows.send('main', 'quick-ask:keys-changed', keys);
      onKeysChange();
    } catch (error) {
      console.error('[main] Error registering Quick Ask global shortcut:', error);
    }
  }

  channels.answer('quick-ask:get-keys', access, () => ({ keys, isRefused: existsSync(refusalFile) }));
  channels.answer('quick-ask:ask-for-keys', access, async () => {
    if (!existsSync(refusalFile)) return; // the desktop is already asking
    rmSync(refusalFile);
    hasStarted = false;
    await register();
  });
  channels.answer('quick-ask:open', access, () => {
    toggleQuickAsk();
  });
  // Asks after sign-in, because Quick Ask can't open before.
  if (platform.asksForShortcuts) session.onSignedIn(() => void register());
  return {
    start: () => {
      if (!platform.asksForShortcuts) void register();
    },
    getKeys: () => keys,
  };
}
