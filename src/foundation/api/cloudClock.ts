import { accessTokenClaims } from './apiClient';

/** By how much this machine's clock is ahead. */
let leadMs = 0;

/**
 * The cloud's time, in milliseconds since the epoch. The clock of a machine may be hours off, so it says nothing of an end
 * that the cloud has set, and must not sign what the cloud checks.
 */
export function cloudNow(): number {
  return Date.now() - leadMs;
}

/** The end of a session stands in it twice: `expires_at` by this machine's clock, and in the token by the cloud's. */
export function readCloudClock(session: { access_token: string; expires_at?: number }): void {
  const { exp } = accessTokenClaims(session.access_token);
  if (typeof exp === 'number' && session.expires_at) leadMs = (session.expires_at - exp) * 1000;
}
