import { randomBytes } from 'node:crypto';
import type { Session } from './tokens';

const LIFETIME_MS = 5 * 60_000;
/** The app asks again after every response, so the response for a pending session is delayed by this long. */
const HOLD_MS = 25_000;
const ID_ALPHABET = '0123456789ABCDEFGHJKMNPQRSTVWXYZ';

interface QrSession {
  id: string;
  pollSecret: string;
  expiresAt: number;
  status: 'pending' | 'scanned' | 'approved';
  /** The latest status that was sent to the app. */
  told: QrSession['status'];
  session?: Session;
  /** Each ends the wait of one poll. */
  waiting: Set<() => void>;
}

export type QrSessions = Map<string, QrSession>;

export function createQrSession(sessions: QrSessions) {
  for (const [id, { expiresAt }] of sessions) if (expiresAt < Date.now()) sessions.delete(id);
  const session: QrSession = {
    id: Array.from(randomBytes(26), (byte) => ID_ALPHABET[byte % 32]).join(''),
    pollSecret: randomBytes(24).toString('base64url'),
    expiresAt: Date.now() + LIFETIME_MS,
    status: 'pending',
    told: 'pending',
    waiting: new Set(),
  };
  sessions.set(session.id, session);
  return {
    id: session.id,
    nonce: randomBytes(32).toString('base64url'),
    poll_secret: session.pollSecret,
    qr_payload: `quorvanel-sign-in:${session.id}`,
    expires_at: new Date(session.expiresAt).toISOString(),
  };
}

/**
 * Long polling: resolves when there is a new status, or after `HOLD_MS`. Resolves to null if the session doesn't exist.
 */
export async function pollQrSession(sessions: QrSessions, id: string, pollSecret: unknown, wait: boolean) {
  const session = sessions.get(id);
  if (!session || session.pollSecret !== pollSecret || session.expiresAt < Date.now()) return null;

  if (wait && session.status === session.told) {
    await new Promise<void>((resolve) => {
      const timer = setTimeout(wake, HOLD_MS).unref();
      function wake() {
        clearTimeout(timer);
        session?.waiting.delete(wake);
        resolve();
      }
      session.waiting.add(wake);
    });
  }
  session.told = session.status;
  if (session.status !== 'approved') return { status: session.status };
  sessions.delete(id);
  const { access_token, refresh_token } = session.session ?? {};
  return { status: 'approved', session: { access_token, refresh_token } };
}

/** Simulates the phone, which first scans the code and then approves the sign-in. */
export function setQrStatus(sessions: QrSessions, id: string, status: 'scanned' | 'approved', session?: Session) {
  const known = sessions.get(id);
  if (!known) throw new Error(`No QR session ${id}`);
  known.status = status;
  known.session = session;
  for (const wake of known.waiting) wake();
}
