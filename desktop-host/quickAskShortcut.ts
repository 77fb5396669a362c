import { existsSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { HostChannels } from './hostChannels';
import type { Platform } from './platform/platform';
import type { SignInEvents } from './popups/desktopSessionIpc';
import type { HostWindows } from './windows/hostWindows';

/** The usual keys. `registerShortcut` chooses them, and others where the desktop has no room for these. */
const SHORTCUT = 'Alt+Space';

/** Without the shortcut, Quick Ask is still in the tray and on the Shortcuts page. Answers how to get its keys. */
export function registerQuickAskShortcut(host: {
  platform: Pick<Platform, 'app' | 'asksForShortcuts' | 'registerShortcut'>;
  channels: Pick<HostChannels, 'answer'>;
  windows: Pick<HostWindows, 'send'>;
  session: SignInEvents;
  /** Its name in the language of the interface. */
  getName(): string;
  toggleQuickAsk(): unknown;
  onKeysChange(): void;
}): { start(): void; getKeys(): string | null } {
  const { platform, channels, windows, session, getName, toggleQuickAsk, onKeysChange } = host;
  const access = { from: ['main'], label: 'Quick Ask shortcut' } as const;
  /** The user has said no, and is not asked at every start. */
  const refusalFile = join(platform.app.userDataFolder, 'quick-ask-shortcut-refused');
  let hasStarted = false;
  let keys: string | null = null;

  async function register(): Promise<void> {
    if (hasStarted || existsSync(refusalFile)) return;
    hasStarted = true;
    try {
      // The desktop's question names no app.
      const description = `Quorvanel: ${getName()}`;
      const answer = await platform.registerShortcut({ id: 'quick-ask', description, run: toggleQuickAsk });
      if (answer.keys !== SHORTCUT) console.warn(`[main] Failed to register global shortcut: ${SHORTCUT}`);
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
    if (!existsSync(refusalFile)) return; // the question is already there
    rmSync(refusalFile);
    hasStarted = false;
    await register();
  });
  channels.answer('quick-ask:open', access, () => {
    toggleQuickAsk();
  });
  // The user is asked once there is something to open, not over the sign-in screen.
  if (platform.asksForShortcuts) session.onSignedIn(() => void register());
  return {
    start: () => {
      if (!platform.asksForShortcuts) void register();
    },
    getKeys: () => keys,
  };
}
