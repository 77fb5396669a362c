import type { ProfileBootstrapStatus } from '../../desktop-host/bridges/bridgeTypes';

export { adoptQrLoginSession } from './authSession';

/** How the start of the main window ended. Only "ready" has an open profile, or nobody who needs one. */
export type StartupStatus =
  'ready' | 'restarting' | 'relaunch-blocked' | Exclude<ProfileBootstrapStatus, 'active' | 'signed-out'>;

/** Finds out who is signed in, opens their local data and fills the stores from it. Runs once for a page. */
export function initDatabaseSync(): Promise<StartupStatus> {
  throw new Error('initDatabaseSync is not built yet');
}
