import { GoTrueClient, isAuthApiError } from '@supabase/auth-js';

/**
 * Refreshes a session only when the cloud has refused its token, or to compare the clocks. The library assumes that the
 * token still works, and changes nothing for a while after a failure.
 */
export class AccountClient extends GoTrueClient {
  /**
   * Always asks the backend: it may be back since the last failure, which the library would return again for a minute.
   * Ends the session if the backend refuses to refresh it.
   */
  override async refreshSession(session?: { refresh_token: string }) {
    this.lastRefreshFailure = null;
    const renewal = await super.refreshSession(session);
    if (isAuthApiError(renewal.error)) await this.endRefusedSession();
    return renewal;
  }

  private async endRefusedSession(): Promise<void> {
    const { data } = await this.getSession();
    // The user may have signed in again in the meantime.
    if (data.session?.refresh_token === this.lastRefreshFailure?.refreshToken) await this.signOut({ scope: 'local' });
  }
}
