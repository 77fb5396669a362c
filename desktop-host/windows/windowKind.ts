import type { MainWindowLeaseGuard } from '../mainWindowLease';
import type { AppWindow, Platform, WindowOptions } from '../platform/platform';
import type { TrustedEntry } from '../trustedEntry';

/** The definition of one of the app's windows. */
export interface WindowKind {
  /** The script that connects its page to the host: `bridges/NAME.entry.ts`. */
  bridge: 'mainWindow' | 'popup' | 'mascot';
  /** Pages of different partitions share no storage. Default: the partition of the main window. */
  partition?: string;
  /** Creates the window hidden and without a page. */
  create(host: WindowHost, pageOptions: PageOptions): AppWindow;
}

/** Pass these unchanged in the options of the new window. */
export type PageOptions = Pick<WindowOptions, 'bridge' | 'partition'>;

export interface WindowHost {
  platform: Platform;
  trustedEntry: TrustedEntry;
  mainLease: MainWindowLeaseGuard;
  /** A PNG file for task bars and window lists. */
  icon: string;
  /** True without a display. */
  isHeadless?: boolean;
}
