import type { MainWindowLeaseGuard } from '../mainWindowLease';
import type { AppWindow, Platform, WindowOptions } from '../platform/platform';
import type { TrustedEntry } from '../trustedEntry';

/** What there is to know of one window of the app before it exists. */
export interface WindowKind {
  /** The script that gives its page the way to the host: `bridges/NAME.entry.ts`. */
  bridge: 'mainWindow' | 'popup' | 'mascot';
  /** Pages of different partitions share no storage. Default: the one of the main window. */
  partition?: string;
  /** Makes the window, hidden and still without a page. */
  create(host: WindowHost, pageOptions: PageOptions): AppWindow;
}

/** Belongs into the options of the window as it is. */
export type PageOptions = Pick<WindowOptions, 'bridge' | 'partition'>;

export interface WindowHost {
  platform: Platform;
  trustedEntry: TrustedEntry;
  mainLease: MainWindowLeaseGuard;
  /** A PNG file for task bars and window lists. */
  icon: string;
}
