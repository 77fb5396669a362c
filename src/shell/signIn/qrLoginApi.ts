import { apiClient } from '../../foundation/api/apiClient';
import { fetchInTime } from '../../foundation/api/fetchInTime';
import { t } from '../../i18n/translate';
import { getImDeviceInfo } from '../../messaging/getImDeviceInfo';

/** A short-lived invitation to sign this installation in, which a signed-in device or browser accepts. */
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
  /** Only once approved. */
  session?: ApprovedSession;
}

interface PollOptions {
  /** The server holds its answer until the status changes. */
  wait?: boolean;
  signal?: AbortSignal;
}

const LONGEST_LIFETIME_MS = 600_000;

/** The server holds its answer to a poll for half a minute. */
const SILENCE_LIMIT_MS = 60_000;

/** How long a new session lasts. By a clock that is hours off it has ended already, or seems to last for hours. */
export function lifetimeOf({ expires_at }: QrLoginSession): number {
  const lifetimeMs = Date.parse(expires_at) - Date.now();
  return lifetimeMs > 0 && lifetimeMs < LONGEST_LIFETIME_MS ? lifetimeMs : LONGEST_LIFETIME_MS;
}

// Nobody is signed in yet, so these two go without the API client and its token.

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
    // The browser's own words for it tell nobody what to do.
    throw new Error(t('auth.email.error_network'), { cause });
  });
}

async function readData<Data>(reply: Response, failure: string): Promise<Data> {
  const envelope = await reply.json().catch(() => null);
  // What is no JSON comes from somebody in between, such as the sign-in page of a hotel's network.
  if (!envelope) throw new Error(t('auth.email.error_network'));
  if (!reply.ok || envelope.success !== true || !envelope.data) throw new Error(envelope.error?.message || failure);
  return envelope.data;
}
