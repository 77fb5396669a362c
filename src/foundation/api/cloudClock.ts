import { accessTokenClaims } from './apiClient';

/** Less than this is the time that an answer takes, and no fault of a clock. */
export const SMALLEST_LEAD_MS = 30_000;
const ROUNDING_MS = 2_000;

/** By how much this machine's clock is ahead. */
let leadMs = 0;

/**
 * The cloud's time, in milliseconds since the epoch. The clock of a machine may be hours off: it says nothing of an end that
 * the cloud has set, must not sign what the cloud checks, and can't tell which of two computers made the newer change.
 */
export function cloudNow(): number {
  return Date.now() - leadMs;
}

/**
 * The end of a session stands in it twice: `expires_at` by this machine's clock, and in the token by the cloud's. Answers
 * whether the clock was right when the session was made.
 */
export function readCloudClock(session: { access_token: string; expires_at?: number }): boolean {
  const { exp } = accessTokenClaims(session.access_token);
  if (typeof exp === 'number' && session.expires_at) {
    const differenceMs = (session.expires_at - exp) * 1000;
    // Nobody has set a clock that seems to be off by another second or two: both times are rounded.
    if (Math.abs(differenceMs - leadMs) > ROUNDING_MS)
      leadMs = Math.abs(differenceMs) < SMALLEST_LEAD_MS ? 0 : differenceMs;
  }
  return leadMs === 0;
}
