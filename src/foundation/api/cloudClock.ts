import { accessTokenClaims } from './apiClient';

/** A smaller difference comes from the duration of the request, not from a wrong clock. */
export const SMALLEST_LEAD_MS = 30_000;
const ROUNDING_MS = 2_000;

/** How far this machine's clock is ahead of the cloud's. */
let leadMs = 0;

/**
 * Returns the cloud's time, in milliseconds since the epoch. A machine's clock may be hours off, so use this to check
 * an expiry that the cloud has set, to sign what the cloud verifies, and to decide which of two devices made the newer
 * change.
 */
export function cloudNow(): number {
  return Date.now() - leadMs;
}

/**
 * Compares a session's two expiry times: `expires_at` uses this machine's clock, the token's `exp` the cloud's. Returns
 * whether this machine's clock was right when the session was created.
 */
export function readCloudClock(session: { access_token: string; expires_at?: number }): boolean {
  const { exp } = accessTokenClaims(session.access_token);
  if (typeof exp === 'number' && session.expires_at) {
    const differenceMs = (session.expires_at - exp) * 1000;
    // A change of a second or two comes from rounding both times, not from an adjusted clock.
    if (Math.abs(differenceMs - leadMs) > ROUNDING_MS)
      leadMs = Math.abs(differenceMs) < SMALLEST_LEAD_MS ? 0 : differenceMs;
  }
  return leadMs === 0;
}
