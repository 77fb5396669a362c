import { listOf, parseJson } from '../../../common/jsonObject';
import { readDeviceStorage, writeDeviceStorage } from '../device/deviceStorage';
import { readSleepTime } from '../device/readSleepTime';
import { accessTokenClaims } from './apiClient';

/** A smaller difference comes from the duration of the request, not from a wrong clock. */
export const SMALLEST_LEAD_MS = 30_000;
const ROUNDING_MS = 2_000;

/** The storage key of `leadMs` and `comparedSessions`. */
const CLOCK_KEY = 'quorvanel:cloud-clock';

/** More than the sessions that are passed again, which are the last two at most. */
const COMPARED_SESSIONS_MAX = 5;

/** How far this machine's clock is ahead of the cloud's, and the sessions that have shown it. */
let [leadMs, comparedSessions] = readStoredClock();
/** The latest values for which `leadMs` is right. Null until the page begins to follow the clock. */
let known: { position: number; sleepMs: number | null } | null = null;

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
  const jumpMs = jumpSinceKnown();
  if (jumpMs !== 0) void followClock();
  // Sleep can't turn a clock back. Until the host responds, one that has advanced counts as right.
  return Date.now() - leadMs - Math.min(jumpMs, 0);
}

/**
 * Keeps `cloudNow` right after the system clock was set. Call this regularly, and when the user returns to the app:
 * only the host can tell a clock that was set forward from a machine that has slept, and it needs a moment to respond.
 */
export async function followClock(): Promise<void> {
  const sleepMs = await readSleepTime();
  // Compared only now, because another call may have followed the same jump in the meantime.
  const jumpMs = jumpSinceKnown();
  const isSleepKnown = sleepMs !== null && typeof known?.sleepMs === 'number';
  const sleptMs = isSleepKnown ? sleepMs - (known?.sleepMs ?? 0) : Math.max(jumpMs, 0);
  known = { position: clockPosition(), sleepMs };
  if (jumpMs === 0) return;
  leadMs += jumpMs - Math.round(sleptMs);
  storeClock();
}

/** Returns how far the system clock has jumped, or 0 for less than half a minute. */
function jumpSinceKnown(): number {
  const jumpMs = known ? Math.round(clockPosition() - known.position) : 0;
  return Math.abs(jumpMs) > SMALLEST_LEAD_MS ? jumpMs : 0;
}

/**
 * Compares a session's two expiry times: `expires_at` uses this machine's clock, the token's `exp` the cloud's. Returns
 * whether this machine's clock was right when the session was created.
 */
export function readCloudClock(session: { access_token: string; expires_at?: number }): boolean {
  const { exp, jti = '' } = accessTokenClaims(session.access_token);
  const { expires_at: end } = session;
  const sessionKey = `${end} ${exp} ${jti}`;
  // An earlier session may be passed again after the clock was set, even after a newer one. The times of a newer one
  // can be earlier, because the clock of a cloud on this machine is set, too.
  if (typeof exp === 'number' && end && !comparedSessions.includes(sessionKey)) {
    const differenceMs = (end - exp) * 1000;
    comparedSessions = [sessionKey, ...comparedSessions].slice(0, COMPARED_SESSIONS_MAX);
    // A change of a second or two comes from rounding both times, not from an adjusted clock.
    if (Math.abs(differenceMs - leadMs) > ROUNDING_MS)
      leadMs = Math.abs(differenceMs) < SMALLEST_LEAD_MS ? 0 : differenceMs;
    known = { position: clockPosition(), sleepMs: known?.sleepMs ?? null };
    void followClock();
    storeClock();
  }
  return Math.abs(leadMs) < SMALLEST_LEAD_MS;
}

/** The next start reads the same session again, but the clock may have been set since that was created. */
function storeClock(): void {
  writeDeviceStorage(CLOCK_KEY, JSON.stringify([leadMs, ...comparedSessions]));
}

function readStoredClock(): [leadMs: number, comparedSessions: string[]] {
  const [stored, ...sessions] = listOf(parseJson(readDeviceStorage(CLOCK_KEY) ?? ''));
  return [typeof stored === 'number' ? stored : 0, sessions.map(String)];
}
