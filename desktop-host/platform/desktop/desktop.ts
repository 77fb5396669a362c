import type { Display, ScreenPoint } from '../platform';
import type { WindowSystem } from '../windowSystem';

/**
 * What the platform takes from the desktop around the app's windows, and what depends on the kind of display. The
 * services that speak over the message bus are the same everywhere and don't belong here.
 */
export interface Desktop {
  readonly windows: WindowSystem;

  /** Answers false when another program has the keys. */
  registerShortcut(keys: 'Alt+Space', run: () => unknown): Promise<boolean>;
  unregisterShortcuts(): void;

  pointer(): Promise<ScreenPoint>;
  /** A PNG in physical pixels. */
  capture(display: Display): Promise<Buffer>;
  canShowTransparency(): Promise<boolean>;
}
