/**
 * Proof that a call came from the document that the main window showed at that time. Invalid after the next `revoke`.
 */
export interface MainWindowLease {
  readonly senderId: number;
  readonly epoch: number;
}

export type MainWindowLeaseGuard = ReturnType<typeof createMainWindowLeaseGuard>;

/**
 * Lease: ties access to the local profile to one document of the main window. A handler captures it when it is called
 * and asserts it again after every wait, so that a result never reaches another page or account.
 *
 * @param getMainPageId returns `undefined` while the main window is closed.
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

    /** Allows or denies access to the database for the page that holds the lease. */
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

    /** Calls the listener when access ends: the main window navigates, crashes or closes, or its session ends. */
    onRevoke(listener: () => void): void {
      revokeListeners.push(listener);
    },
  };
}
