import type { Display, GlobalShortcut, ScreenPoint, ShortcutAnswer } from '../platform';
import type { WindowSystem } from '../windowSystem';

/**
 * What the platform takes from the desktop around the app's windows, and what depends on the kind of display. The
 * services that speak over the message bus are the same everywhere and don't belong here.
 */
export interface Desktop {
  readonly windows: WindowSystem;

  readonly asksForShortcuts: boolean;
  registerShortcut(shortcut: GlobalShortcut): Promise<ShortcutAnswer>;
  unregisterShortcuts(): void;

  /** Variables for a program that the user opens from here. With them it may come to the front, also when it runs already. */
  announceProgram(): Promise<Record<string, string>>;

  pointer(): Promise<ScreenPoint>;
  idleMs(): Promise<number>;
  /** A PNG in physical pixels. */
  capture(display: Display): Promise<Buffer>;
  canShowTransparency(): Promise<boolean>;
}
