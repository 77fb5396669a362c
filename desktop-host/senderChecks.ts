import type { MainWindowLease, MainWindowLeaseGuard } from './mainWindowLease';
import type { AppWindow, ChannelCall } from './platform/platform';
import { isTrustedEntryUrl, type TrustedEntry } from './trustedEntry';

export type SenderChecks = ReturnType<typeof createSenderChecks>;

/** Creates the checks that run before a channel's handler. Each throws if the caller may not use the channel. */
export function createSenderChecks(host: {
  trustedEntry: TrustedEntry;
  mainLease: MainWindowLeaseGuard;
  getMainWindow(): AppWindow | undefined;
}) {
  const isTrustedDocument = (url: string) => isTrustedEntryUrl(url, host.trustedEntry);

  function assertTrustedMainFrameSender(
    call: ChannelCall,
    windows: readonly (AppWindow | undefined)[],
    label: string,
  ): void {
    assertSenderWindow(call, windows, label);
    if (!isTopFrame(call, isTrustedDocument)) throw new Error(`${label} is unavailable to this document`);
  }

  return {
    assertSenderWindow,
    assertTrustedMainFrameSender,

    /** Returns the window that made the call. */
    assertScreenCaptureSender(call: ChannelCall, windows: readonly (AppWindow | undefined)[]): AppWindow {
      const sender = windows.find((window) => isTrustedTopFrameSender(call, window, isTrustedDocument));
      if (!sender) throw new Error('Screen capture is unavailable to this document');
      return sender;
    },

    /** For files and dialogs. Returns a lease, which must be asserted again after every wait. */
    assertMainDocumentSender(call: ChannelCall): MainWindowLease {
      if (!isTrustedTopFrameSender(call, host.getMainWindow(), isTrustedDocument)) {
        throw new Error('Native file access is available only to the main document');
      }
      return host.mainLease.captureMainLease(call.page.id);
    },

    /** For the stored session and the local profile. Returns a lease, which must be asserted again after every wait. */
    captureTrustedMainLease(call: ChannelCall): MainWindowLease {
      const lease = host.mainLease.captureMainLease(call.page.id);
      if (!isTrustedTopFrameSender(call, host.getMainWindow(), isTrustedDocument)) {
        throw new Error('Supabase auth storage is available only to the main window');
      }
      return lease;
    },
  };
}

export function assertSenderWindow(
  call: ChannelCall,
  windows: readonly (AppWindow | undefined)[],
  label: string,
): void {
  if (!windows.some((window) => isPageOf(call, window))) throw new Error(`${label} is unavailable to this window`);
}

/** Returns true if the call came from the window's top frame, and its document is trusted. */
export function isTrustedTopFrameSender(
  call: ChannelCall,
  window: AppWindow | undefined,
  isTrustedDocument: (url: string) => boolean,
): boolean {
  return isPageOf(call, window) && isTopFrame(call, isTrustedDocument);
}

export function isPageOf(call: Pick<ChannelCall, 'page'>, window: AppWindow | undefined): boolean {
  return window !== undefined && !window.isDestroyed && !window.page.isDestroyed && window.page === call.page;
}

function isTopFrame({ frame, page }: ChannelCall, isTrustedDocument: (url: string) => boolean): boolean {
  return frame !== null && frame === page.mainFrame && frame.parent === null && isTrustedDocument(frame.url);
}
