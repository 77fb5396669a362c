import { AUTH_BACKEND_PUBLIC_KEY, AUTH_BACKEND_URL } from '../../../common/buildSettings';
import { parseJsonObject } from '../../../common/jsonObject';
import { fetchInTime } from '../api/fetchInTime';
import { isDesktopApp } from '../device/runtime';
import { AccountClient } from './accountClient';
import { getBrowserStorage } from './accountStorage';
import { clearEncryptedSessionStorage, encryptedSessionStorage } from './encryptedSessionStorage';

/** The client of the authentication backend, or null if none is configured in this build. */
export const supabase = createAuthClient();

export const isSupabaseConfigured = supabase !== null;

/** Loads the stored session, and from then on refreshes its token before it expires. */
export function startAuthClient(): void {
  supabase?.initialize();
}

/** Identifies the backend that a stored record belongs to. */
export const supabaseProjectAuthority = urlAuthority(AUTH_BACKEND_URL);

/** Returns the origin of an http or https URL without credentials, else null. */
export function urlAuthority(address: string): string | null {
  if (!URL.canParse(address)) return null;
  const { protocol, username, password, origin } = new URL(address);
  return /^https?:$/.test(protocol) && !username && !password ? origin.toLowerCase() : null;
}

/** Removes every stored copy of the session. If the host's copy may be left, removes the others first, then rejects. */
export async function purgeSupabaseAuthStorage(): Promise<void> {
  let failure: unknown = null;
  if (isDesktopApp()) {
    await clearEncryptedSessionStorage().catch((error: unknown) => {
      console.warn('[supabase] Failed to clear encrypted auth storage:', error);
      failure = error;
    });
  }
  try {
    const storage = getBrowserStorage();
    const keys = Object.keys(storage ?? {}).filter((key) => key.startsWith('sb-') && key.includes('-auth-token'));
    for (const key of keys) storage?.removeItem(key);
  } catch (error) {
    console.warn('[supabase] Failed to purge persisted auth storage:', error);
  }
  if (failure) throw failure;
}

function createAuthClient() {
  if (!URL.canParse(AUTH_BACKEND_URL) || !AUTH_BACKEND_PUBLIC_KEY) return null;
  const backend = new URL(AUTH_BACKEND_URL);
  return new AccountClient({
    url: `${AUTH_BACKEND_URL.replace(/\/+$/, '')}/auth/v1`,
    headers: { apikey: AUTH_BACKEND_PUBLIC_KEY },
    // The host looks for the session under exactly this key.
    storageKey: `sb-${backend.hostname.split('.')[0]}-auth-token`,
    ...(isDesktopApp() && { storage: encryptedSessionStorage }),
    persistSession: true,
    autoRefreshToken: true,
    detectSessionInUrl: !isDesktopApp(),
    flowType: 'pkce',
    skipAutoInitialize: true,
    fetch: askBackend,
  });
}

/**
 * The client deletes a session if the backend refuses to renew it. Overload and server errors don't mean that the
 * session is invalid, so they are reported as 503, which the client treats as a temporary failure.
 */
async function askBackend(address: RequestInfo | URL, init?: RequestInit): Promise<Response> {
  const reply = await fetchInTime(address, init);
  const isInTrouble = reply.status === 429 || reply.status >= 500;
  const isRenewal = String(address).includes('grant_type=refresh_token');
  return isInTrouble && isRenewal ? new Response(null, { status: 503 }) : withOwnClock(reply);
}

/**
 * The client compares the session's expiry with this machine's clock. If the clock is hours ahead, each new session
 * would seem expired. Without the backend's `expires_at`, the client counts the session's length from now.
 */
async function withOwnClock(reply: Response): Promise<Response> {
  const session = parseJsonObject(await reply.clone().text());
  return session?.expires_at ? Response.json({ ...session, expires_at: undefined }, { status: reply.status }) : reply;
}
