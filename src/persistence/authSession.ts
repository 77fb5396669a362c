import type { ServerUserProfile } from '../foundation/userProfile';

/** A new access token for the account that is signed in right now, or null when there is none to be had. */
export async function refreshDesktopAuthSession(): Promise<string | null> {
  throw new Error('refreshDesktopAuthSession is not built yet');
}

/** Signs this page in with a session that another device or a browser has handed over. */
export async function adoptQrLoginSession(_session: {
  access_token: string;
  refresh_token: string;
}): Promise<ServerUserProfile> {
  throw new Error('adoptQrLoginSession is not built yet');
}
