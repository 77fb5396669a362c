import { AuthClient } from '@supabase/auth-js';
import { AUTH_BACKEND_PUBLIC_KEY, AUTH_BACKEND_URL } from '../../../common/buildSettings';
import { parseJsonObject } from '../../../common/jsonObject';
import { fetchInTime } from '../api/fetchInTime';
import { isDesktopApp } from '../device/runtime';
import { getBrowserStorage } from './accountStorage';
import { clearEncryptedSessionStorage, encryptedSessionStorage } from './encryptedSessionStorage';

/** The client of the authentication backend, or null when the build names none. */
export const supabase = createAuthClient();

export const isSupabaseConfigured = supabase !== null;

/** Takes over the stored session, and from then on refreshes its token before that ends. */
export function startAuthClient(): void {
  supabase?.initialize();
}

/** Tells which backend a stored record belongs to. */
export const supabaseProjectAuthority = urlAuthority(AUTH_BACKEND_URL);

/** The origin of an http or https address without credentials, else null. */
export function urlAuthority(address: string): string | null {
  if (!URL.canParse(address)) return null;
  const { protocol, username, password, origin } = new URL(address);
  return /^https?:$/.test(protocol) && !username && !password ? origin.toLowerCase() : null;
}

/** Removes every stored copy of the session. Fails, after removing the rest, when the host's copy may still be there. */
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
  return new AuthClient({
    url: `${AUTH_BACKEND_URL.replace(/\/+$/, '')}/auth/v1`,
    headers: { apikey: AUTH_BACKEND_PUBLIC_KEY },
    // The host looks for the session under this very key.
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
 * The client throws a session away when the backend refuses to renew it. One that is overloaded or can't read its own data
 * has said nothing about the session.
 */
async function askBackend(address: RequestInfo | URL, init?: RequestInit): Promise<Response> {
  const reply = await fetchInTime(address, init);
  const isInTrouble = reply.status === 429 || reply.status >= 500;
  const isRenewal = String(address).includes('grant_type=refresh_token');
  return isInTrouble && isRenewal ? new Response(null, { status: 503 }) : withOwnClock(reply);
}

/**
 * The client compares the end of a session with this machine's clock, which may be hours off: each new session would have
 * ended already. Without the backend's `expires_at`, the client counts the session's length from now.
 */
async function withOwnClock(reply: Response): Promise<Response> {
  const session = parseJsonObject(await reply.clone().text());
  return session?.expires_at ? Response.json({ ...session, expires_at: undefined }, { status: reply.status }) : reply;
}
