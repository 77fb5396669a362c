import { existsSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { HostChannels } from './hostChannels';
import type { Platform } from './platform/platform';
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
  /** Returns the name of Quick Ask in the interface language. */
  getName(): string;
  toggleQuickAsk(): unknown;
  onKeysChange(): void;
}): { start(): void; getKeys(): string | null } {
  const { platform, channels, windows, getName, toggleQuickAsk, onKeysChange } = host;
  const access = { from: ['main'], label: 'Quick Ask shortcut' } as const;
  /**
   * Exists once the desktop has asked the user, unless they agreed. Then only they can repeat the question: the first
   * one may still be open, even if the app has quit in the meantime.
   */
  const askedFile = join(platform.app.userDataFolder, 'quick-ask-shortcut-refused');
  /** Exists once the user has agreed, so that the desktop no longer asks. */
  const agreedFile = join(platform.app.userDataFolder, 'quick-ask-shortcut-agreed');
  let asksUser = false;
  let isRegistering = false;
  let keys: string | null = null;

  async function start(): Promise<void> {
    asksUser = await platform.asksForShortcuts();
    if (!asksUser || existsSync(agreedFile)) await register();
  }

  async function register(): Promise<void> {
    if (isRegistering || keys) return;
    isRegistering = true;
    let isRefused = false;
    if (asksUser) remember(askedFile, true);
    try {
      // The desktop's question doesn't name the app, so the description does.
      const description = `Quorvanel: ${getName()}`;
      const answer = await platform.registerShortcut({ id: 'quick-ask', description, run: toggleQuickAsk });
      if (answer.keys === null) console.warn(`[main] Failed to register global shortcut: ${SHORTCUT}`);
      isRefused = answer.keys === null && answer.isRefused;
      keys = answer.keys;
      windows.send('main', 'quick-ask:keys-changed', keys);
      onKeysChange();
    } catch (error) {
      console.error('[main] Error registering Quick Ask global shortcut:', error);
    }
    if (asksUser) {
      remember(askedFile, isRefused);
      remember(agreedFile, keys !== null);
    }
    isRegistering = false;
  }

  channels.answer('quick-ask:get-keys', access, () => ({ keys, canAsk: asksUser && !isRegistering && !keys }));
  channels.answer('quick-ask:ask-for-keys', access, register);
  channels.answer('quick-ask:offer-keys', access, async () => {
    if (asksUser && !existsSync(askedFile)) await register();
  });
  channels.answer('quick-ask:open', access, () => {
    toggleQuickAsk();
  });
  return {
    start: () => {
      start().catch((error: unknown) => console.error('[main] Error registering Quick Ask global shortcut:', error));
    },
    getKeys: () => keys,
  };
}

/** Creates or deletes a file. Without space on the disk, the app still gets its shortcut, but may ask once more. */
function remember(file: string, isTrue: boolean): void {
  try {
    if (isTrue) writeFileSync(file, '');
    else rmSync(file, { force: true });
  } catch (error) {
    console.warn('[main] Could not store whether the user allows the Quick Ask shortcut:', error);
  }
}
