import type { Display, GlobalShortcut, ScreenPoint, ShortcutAnswer } from '../platform';
import type { WindowSystem } from '../windowSystem';

/**
 * The services of the desktop that depend on the kind of display. Services on the message bus are the same everywhere
 * and don't belong here.
 */
export interface Desktop {
  readonly windows: WindowSystem;

  asksForShortcuts(): Promise<boolean>;
  registerShortcut(shortcut: GlobalShortcut): Promise<ShortcutAnswer>;
  unregisterShortcuts(): void;

  /**
   * Announces that the user opens another program from here. Resolves to environment variables with which the program
   * may come to the front, even if it already runs.
   */
  announceProgram(): Promise<Record<string, string>>;

  /** Copies a file, which file managers can paste. Resolves to false if that isn't possible. */
  copyFile(path: string): Promise<boolean>;

  pointer(): Promise<ScreenPoint>;
  activePoint(): Promise<ScreenPoint>;
  /** The corner of the primary display, in physical pixels. Null if the desktop doesn't report it. */
  primaryCorner(): Promise<ScreenPoint | null>;
  idleMs(): Promise<number>;
  /** A PNG in physical pixels. */
  capture(display: Display): Promise<Buffer>;
  canShowTransparency(): Promise<boolean>;
}
