/*
 * Runs the guard with a plain function that supplies the main page's id, so no window is needed,
 * and tells the three refusals apart by their messages.
 */
import { expect, test } from 'vitest';
import { createMainWindowLeaseGuard } from './mainWindowLease';

const NOT_MAIN = 'Local profile IPC is available only to the main window';
const STALE = 'Local profile authorization request is no longer current';
const UNAUTHORIZED = 'Local profile access has not been authorized';

test('revoking ends the authorization and all earlier leases', () => {
  const guard = createMainWindowLeaseGuard(() => 7);
  const lease = guard.captureMainLease(7);
  guard.setAuthorized(lease, true);
  guard.assertAuthorized(7);

  guard.revoke();
  // Captured at epoch 1, between revokes that move the epoch from 0 to 2, so it is as stale as the
  // first lease.
  const between = guard.captureMainLease(7);
  guard.revoke();

  expect(() => guard.assertLease(lease)).toThrow(STALE);
  expect(() => guard.assertLease(between)).toThrow(STALE);
  expect(() => guard.setAuthorized(lease, true)).toThrow(STALE);
  expect(() => guard.assertAuthorized(7)).toThrow(UNAUTHORIZED);
  guard.assertLease(guard.captureMainLease(7));
});

test('only the page of the open main window has access', () => {
  let mainPageId: number | undefined = 7;
  const guard = createMainWindowLeaseGuard(() => mainPageId);
  const lease = guard.captureMainLease(7);
  guard.setAuthorized(lease, true);
  expect(() => guard.captureMainLease(8)).toThrow(NOT_MAIN);

  mainPageId = undefined;
  expect(() => guard.assertAuthorized(7)).toThrow(NOT_MAIN);

  // The sender is checked before the epoch, so page 7's lease now fails as not main. Page 9 passes
  // that check, but the authorization still names page 7.
  mainPageId = 9;
  expect(() => guard.assertLease(lease)).toThrow(NOT_MAIN);
  expect(() => guard.assertAuthorized(9)).toThrow(UNAUTHORIZED);
});
