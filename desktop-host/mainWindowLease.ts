/** Proof that a call came from the main window's page as it was then. It goes stale for good with the next revoke. */
export interface MainWindowLease {
  readonly senderId: number;
  readonly epoch: number;
}

export type MainWindowLeaseGuard = ReturnType<typeof createMainWindowLeaseGuard>;

/**
 * Lease: ties access to the local profile to one document of the main window. A handler captures it when it is called
 * and asserts it again after every wait, so that a result never reaches another page or account.
 *
 * @param getMainPageId answers none while there is no living main window.
 */
export function createMainWindowLeaseGuard(getMainPageId: () => number | undefined) {
  let authorizedPageId: number | undefined;
  let epoch = 0;
  const revokeListeners: (() => void)[] = [];

  function assertMainSender(pageId: number): void {
    const mainPageId = getMainPageId();
    if (mainPageId === undefined || mainPageId !== pageId) {
      throw new Error('Local profile IPC is available only to the main window');
    }
  }

  function assertLease(lease: MainWindowLease): void {
    assertMainSender(lease.senderId);
    if (lease.epoch !== epoch) throw new Error('Local profile authorization request is no longer current');
  }

  return {
    assertMainSender,
    assertLease,

    captureMainLease(pageId: number): MainWindowLease {
      assertMainSender(pageId);
      return Object.freeze({ senderId: pageId, epoch });
    },

    /** Opens or closes the database channels for the page that holds the lease. */
    setAuthorized(lease: MainWindowLease, isAuthorized: boolean): void {
      assertLease(lease);
      authorizedPageId = isAuthorized ? lease.senderId : undefined;
    },

    assertAuthorized(pageId: number): void {
      assertMainSender(pageId);
      if (authorizedPageId !== pageId) throw new Error('Local profile access has not been authorized');
    },

    revoke(): void {
      authorizedPageId = undefined;
      epoch += 1;
      for (const onRevoke of revokeListeners) onRevoke();
    },

    /** For what only lives as long as the account that the main window shows. */
    onRevoke(listener: () => void): void {
      revokeListeners.push(listener);
    },
  };
}
