import { apiClient } from '../../foundation/api/apiClient';
import { fetchInTime } from '../../foundation/api/fetchInTime';
import { t } from '../../i18n/translate';
import { getImDeviceInfo } from '../../messaging/getImDeviceInfo';

/** A short-lived request to sign this installation in, which a signed-in device or browser accepts. */
export interface QrLoginSession {
  id: string;
  poll_secret: string;
  qr_payload: string;
  expires_at: string;
  nonce: string;
}

export interface ApprovedSession {
  access_token: string;
  refresh_token: string;
}

export interface QrLoginStatus {
  status: 'pending' | 'scanned' | 'approved' | 'expired';
  /** Only set once the status is "approved". */
  session?: ApprovedSession;
}

interface PollOptions {
  /** Long polling: the server responds only when the status changes. */
  wait?: boolean;
  signal?: AbortSignal;
}

const LONGEST_LIFETIME_MS = 600_000;

/** Longer than the half minute for which the server holds its response to a poll. */
const SILENCE_LIMIT_MS = 60_000;

/**
 * Returns how long a new session is valid, in ms. If this machine's clock is wrong, the session may seem to have
 * expired or to last for hours: then returns the longest possible lifetime.
 */
export function lifetimeOf({ expires_at }: QrLoginSession): number {
  const lifetimeMs = Date.parse(expires_at) - Date.now();
  return lifetimeMs > 0 && lifetimeMs < LONGEST_LIFETIME_MS ? lifetimeMs : LONGEST_LIFETIME_MS;
}

// These two don't use the API client, because there is no account and no token yet.

export async function createQrLoginSession(signal?: AbortSignal): Promise<QrLoginSession> {
  const { platform, deviceName, appVersion } = await getImDeviceInfo();
  const client = { platform, device_name: deviceName, app_version: appVersion };
  const reply = await post('', { client }, signal);
  return readData<QrLoginSession>(reply, 'Failed to create QR login session');
}

export async function pollQrLoginSession(
  id: string,
  pollSecret: string,
  { wait, signal }: PollOptions = {},
): Promise<QrLoginStatus> {
  const reply = await post(`/${encodeURIComponent(id)}/poll`, { poll_secret: pollSecret, wait: wait === true }, signal);
  if (reply.status === 404) return { status: 'expired' };
  return readData<QrLoginStatus>(reply, 'Failed to check QR login status');
}

async function post(path: string, body: unknown, signal?: AbortSignal): Promise<Response> {
  const answer = fetchInTime(`${apiClient.getBaseUrl()}/v1/auth/qr/sessions${path}`, {
    method: 'POST',
    cache: 'no-store',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(body),
    signal,
    silenceLimitMs: SILENCE_LIMIT_MS,
  });
  return answer.catch((cause: unknown) => {
    signal?.throwIfAborted();
    // The browser's own message doesn't help the user.
    throw new Error(t('auth.email.error_network'), { cause });
  });
}

async function readData<Data>(reply: Response, failure: string): Promise<Data> {
  const envelope = await reply.json().catch(() => null);
  // A response that isn't JSON comes from another server, such as the sign-in page of a hotel's network.
  if (!envelope) throw new Error(t('auth.email.error_network'));
  if (!reply.ok || envelope.success !== true || !envelope.data) throw new Error(envelope.error?.message || failure);
  return envelope.data;
}
