import type { BrowserProcess } from './browserProcess';

/** What the browser's protocol can't do with a window, so that each kind of display does it in its own way. */
export interface WindowSystem {
  readonly browserFlags: readonly string[];

  /** Names the browser's process as soon as it runs, before it opens its first window. */
  expectBrowser(pid: number): void;

  /**
   * Runs `open`, which makes the browser create one window, and answers the native side of it. The window stays
   * invisible until it is shown.
   */
  adoptWindow<Opened>(open: () => Promise<Opened>): Promise<{ opened: Opened; native: NativeWindow }>;

  /** Makes the browser open a page of another storage partition in a window of its own. */
  openPartition(browser: BrowserProcess, name: string): Promise<void>;

  /** Calls the listener when displays or their work areas may have changed. */
  onScreenChange(listener: () => void): void;

  close(): void;
}

export interface NativeWindow {
  /** Shows the window and gives it the focus. The options count only the first time. */
  show(first: FirstShow): void;
  hide(): void;
  focus(): void;
  /** The place, size or state may have changed: ask the browser. */
  onChange(listener: () => void): void;
  onFocusChange(listener: (isFocused: boolean) => void): void;
}

export interface FirstShow {
  /** False lets the desktop choose the place. */
  isPlaced: boolean;
  isMaximized: boolean;
  minWidth: number;
  minHeight: number;
}
