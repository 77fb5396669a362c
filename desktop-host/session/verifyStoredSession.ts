import { once } from 'node:events';
import { type IncomingMessage, request } from 'node:http';
import { request as requestSecurely } from 'node:https';
import { text } from 'node:stream/consumers';
import { fieldsOf, isJsonObject, type JsonObject, parseJsonObject, textOf } from '../../common/jsonObject';

/** The session as the pages store it: texts by storage key. */
export type StoredSession = Readonly<Record<string, string>>;

interface VerifiedIdentity {
  accountId: string;
  email: string;
}

export type SessionVerification =
  | { status: 'verified'; identity: VerifiedIdentity }
  | {
      status:
        | 'no-session'
        | 'session-invalid'
        | 'session-expired'
        | 'refresh-required'
        | 'verification-unavailable'
        | 'configuration-invalid'
        | 'profile-disk-full'
        | 'profile-read-only';
    }
  | { status: 'cloud-failed'; reason: string };

const CLOUD_TIMEOUT_MS = 10_000;

/**
 * Resolves to the account of the stored session. Only the cloud can confirm that the token is genuine and hasn't
 * expired, because this machine's clock may be hours off. Never renews the token: that is the pages' task.
 */
export async function verifyStoredSession(
  session: StoredSession,
  { apiBaseUrl, sessionStorageKey }: { apiBaseUrl: string; sessionStorageKey: string },
): Promise<SessionVerification> {
  const stored = session[sessionStorageKey];
  if (stored === undefined) return { status: 'no-session' };
  const {
    access_token: accessToken,
    refresh_token: refreshToken,
    expires_at: renewalAt,
  } = parseJsonObject(stored) ?? {};
  if (typeof accessToken !== 'string' || typeof refreshToken !== 'string' || !refreshToken.trim()) {
    return { status: 'session-invalid' };
  }
  const { subject, expiresAtSeconds } = decodeTokenPayload(accessToken);
  if (!subject || !Number.isFinite(expiresAtSeconds) || expiresAtSeconds <= 0) return { status: 'session-invalid' };
  if (!/^https?:\/\//i.test(apiBaseUrl.trim())) return { status: 'configuration-invalid' };

  const answer = await askWhoOwns(accessToken, apiBaseUrl);
  if (answer.status === 'verified' && answer.identity.accountId !== subject) return { status: 'session-invalid' };
  // The token's expiry time is by the clock of the cloud. `expires_at` is when the page will renew it, by this
  // machine's clock.
  const ends = [expiresAtSeconds, Number(renewalAt || Number.POSITIVE_INFINITY)];
  const seemsExpired = Math.min(...ends) <= Math.floor(Date.now() / 1000);
  return answer.status === 'refresh-required' && seemsExpired ? { status: 'session-expired' } : answer;
}

/** Returns the account that the stored session claims to belong to, unverified. */
export function readSessionSubject(session: StoredSession, sessionStorageKey: string): string | undefined {
  const accessToken = parseJsonObject(session[sessionStorageKey] ?? '')?.access_token;
  return typeof accessToken === 'string' ? decodeTokenPayload(accessToken).subject : undefined;
}

async function askWhoOwns(accessToken: string, apiBaseUrl: string): Promise<SessionVerification> {
  let status: number;
  let body: string;
  try {
    const response = await get(new URL(`${apiBaseUrl.trim().replace(/\/+$/, '')}/v1/auth/me`), {
      Accept: 'application/json',
      Authorization: `Bearer ${accessToken}`,
    });
    status = response.statusCode ?? 0;
    body = await text(response);
  } catch {
    return { status: 'verification-unavailable' };
  }

  const isOk = status >= 200 && status < 300;
  const isRedirect = status >= 300 && status < 400;
  if (status === 401 || status === 403) return { status: 'refresh-required' };
  const envelope = parseJsonObject(body);
  if (status === 408 || status === 429 || status >= 500 || isRedirect) return explainFailure(fieldsOf(envelope?.error));
  if (!isOk) return { status: 'session-invalid' };

  const user = envelope?.success === true && isJsonObject(envelope.data) ? envelope.data.user : undefined;
  if (!isJsonObject(user) || typeof user.id !== 'string' || !user.id.trim() || typeof user.email !== 'string') {
    return { status: 'verification-unavailable' };
  }
  return { status: 'verified', identity: { accountId: user.id.trim(), email: user.email.trim().toLowerCase() } };
}

/** A cloud on this computer reports why it can't start, which has nothing to do with the network. */
function explainFailure({ code, message }: JsonObject): SessionVerification {
  switch (code) {
    case 'PROFILE_DISK_FULL':
      return { status: 'profile-disk-full' };
    case 'PROFILE_READ_ONLY':
      return { status: 'profile-read-only' };
    case 'CLOUD_FAILED':
      return { status: 'cloud-failed', reason: textOf(message) };
    default:
      return { status: 'verification-unavailable' };
  }
}

/**
 * Doesn't follow redirects. For this single call, `fetch` would take about 10 MB of the host's memory until it exits.
 */
async function get(url: URL, headers: Record<string, string>): Promise<IncomingMessage> {
  const send = url.protocol === 'https:' ? requestSecurely : request;
  const call = send(url, { headers, agent: false, signal: AbortSignal.timeout(CLOUD_TIMEOUT_MS) }).end();
  const [response] = await once(call, 'response');
  return response;
}

/** Decodes a JSON Web Token. Only the cloud can check its signature. */
function decodeTokenPayload(token: string): { subject?: string; expiresAtSeconds: number } {
  const parts = token.split('.');
  const payload = parts.length === 3 ? parseJsonObject(Buffer.from(parts[1] ?? '', 'base64url').toString()) : undefined;
  return {
    subject: typeof payload?.sub === 'string' ? payload.sub.trim() || undefined : undefined,
    expiresAtSeconds: typeof payload?.exp === 'number' ? payload.exp : Number.NaN,
  };
}
