import type { ProfileBootstrapStatus } from '../../desktop-host/bridges/bridgeTypes';
import type { ServerUserProfile } from '../foundation/userProfile';

/** How the start of the main window ended. Only "ready" has an open profile, or nobody who needs one. */
export type StartupStatus =
  'ready' | 'restarting' | 'relaunch-blocked' | Exclude<ProfileBootstrapStatus, 'active' | 'signed-out'>;

/** Finds out who is signed in, opens their local data and fills the stores from it. Runs once for a page. */
export function initDatabaseSync(): Promise<StartupStatus> {
  throw new Error('initDatabaseSync is not built yet');
}

/** Signs this page in with a session that another device or a browser has handed over. */
export function adoptQrLoginSession(_session: {
  access_token: string;
  refresh_token: string;
}): Promise<ServerUserProfile> {
  throw new Error('adoptQrLoginSession is not built yet');
}
