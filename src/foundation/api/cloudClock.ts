import { parseJson } from '../../../common/jsonObject';
import { readDeviceStorage, writeDeviceStorage } from '../device/deviceStorage';
import { readSleepTime } from '../device/readSleepTime';
import { accessTokenClaims } from './apiClient';

/** A smaller difference comes from the duration of the request, not from a wrong clock. */
export const SMALLEST_LEAD_MS = 30_000;
const ROUNDING_MS = 2_000;

/** The storage key of `leadMs` and `comparedDifferenceMs`. */
const CLOCK_KEY = 'quorvanel:cloud-clock';

/** How far this machine's clock is ahead of the cloud's, and what the latest session said about it. */
let [leadMs = 0, comparedDifferenceMs = null] = readStoredClock();
/** The values for which `leadMs` is right. Null until the page begins to follow the clock. */
let knownPosition: number | null = null;
let knownSleepMs: number | null = null;

/**
 * The system clock in relation to one that can't be set. Changes only when the system clock is set, and while the
 * machine sleeps.
 */
export function clockPosition(): number {
  return Date.now() - performance.now();
}

/**
 * Returns the cloud's time, in milliseconds since the epoch. A machine's clock may be hours off, so use this to check
 * an expiry that the cloud has set, to sign what the cloud verifies, and to decide which of two devices made the newer
 * change.
 */
export function cloudNow(): number {
  if (Math.abs(jumpSinceKnown()) > SMALLEST_LEAD_MS) void followClock();
  return Date.now() - leadMs;
}

/**
 * Keeps `cloudNow` right after the system clock was set. Call this regularly, and when the user returns to the app:
 * only the host can tell a clock that was set forward from a machine that has slept, and it needs a moment to respond.
 */
export async function followClock(): Promise<void> {
  const jumpMs = jumpSinceKnown();
  const isJump = Math.abs(jumpMs) > SMALLEST_LEAD_MS;
  const earlierLeadMs = leadMs;
  const earlierSleepMs = knownSleepMs;
  knownPosition = clockPosition();
  // Sleep can't turn a clock back. Until the host responds, one that has advanced counts as right.
  if (isJump) leadMs += Math.min(jumpMs, 0);
  const assumedLeadMs = leadMs;
  knownSleepMs = await readSleepTime();
  const isComparedSince = leadMs !== assumedLeadMs;
  if (!isJump || isComparedSince || knownSleepMs === null || earlierSleepMs === null) return;
  leadMs = earlierLeadMs + jumpMs - Math.round(knownSleepMs - earlierSleepMs);
  storeClock();
}

function jumpSinceKnown(): number {
  return knownPosition === null ? 0 : Math.round(clockPosition() - knownPosition);
}

/**
 * Compares a session's two expiry times: `expires_at` uses this machine's clock, the token's `exp` the cloud's. Returns
 * whether this machine's clock was right when the session was created.
 */
export function readCloudClock(session: { access_token: string; expires_at?: number }): boolean {
  const { exp } = accessTokenClaims(session.access_token);
  const differenceMs = typeof exp === 'number' && session.expires_at ? (session.expires_at - exp) * 1000 : null;
  // The same session may be passed again after the clock was set.
  if (differenceMs !== null && differenceMs !== comparedDifferenceMs) {
    comparedDifferenceMs = differenceMs;
    // A change of a second or two comes from rounding both times, not from an adjusted clock.
    if (Math.abs(differenceMs - leadMs) > ROUNDING_MS)
      leadMs = Math.abs(differenceMs) < SMALLEST_LEAD_MS ? 0 : differenceMs;
    knownPosition = clockPosition();
    storeClock();
  }
  return Math.abs(leadMs) < SMALLEST_LEAD_MS;
}

/** The next start reads the same session again, but the clock may have been set since that was created. */
function storeClock(): void {
  writeDeviceStorage(CLOCK_KEY, JSON.stringify([leadMs, comparedDifferenceMs]));
}

function readStoredClock(): [leadMs?: number, comparedDifferenceMs?: number | null] {
  const stored = parseJson(readDeviceStorage(CLOCK_KEY) ?? '');
  return Array.isArray(stored) && stored.every(Number.isFinite) ? (stored as [number, number]) : [];
}
