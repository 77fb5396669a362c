/*
 * Signs accounts in and out, using the Supabase client for credentials and the API client for the
 * profile. Registration, login and restore share one path: the access token of a Supabase session
 * goes to `readAccountOf`, which sets it in the API client and has `getMe` load the account.
 * Expected failures mostly come back as an `AuthResult`, whereas `adoptSession` and the storage
 * purge in `logout` can reject. The account last loaded stays in module memory, so that its
 * features can be read without another request.
 */
import { type ApiEnvelope, apiClient, type RequestOptions } from '../api/apiClient';
import { postForm } from '../api/postForm';
import { withTimeLimit } from '../async/withTimeLimit';
import { readDeviceStorage, writeDeviceStorage } from '../device/deviceStorage';
import { isDesktopApp } from '../device/runtime';
import { getBrowserStorage } from './accountStorage';
import { rememberMarketingOptIn, sendPendingMarketingOptIn } from './marketingOptIn';
import { purgeSupabaseAuthStorage, supabase } from './supabase';
import { browserLanguage, type ServerUserProfile } from './userProfile';

export interface AuthError {
  code: string;
  message: string;
}

/**
 * Check `ok` first, because TypeScript then knows whether `data` or `error` is there.
 * `AuthResult<never>` can only be a failure, so it fits every `Data`.
 */
export type AuthResult<Data> = { ok: true; data: Data } | { ok: false; error: AuthError };

type AuthMethod = 'email' | 'google' | 'github';

interface ServerAccount {
  user: ServerUserProfile;
  /** The raw features: pass them to `parseAccountFeatures`. */
  features?: unknown;
}

/**
 * `user` is null exactly when the address still has to be confirmed, because there is no session
 * to load a profile with.
 */
interface Registration {
  needsEmailConfirmation: boolean;
  user: ServerUserProfile | null;
}

/** Short, because the user can't do anything else while signing out. */
const SIGN_OUT_LIMIT_MS = 8_000;

const LAST_AUTH_METHOD_KEY = 'quorvanel_last_auth_method';

// Older versions stored the tokens under these keys in plain text.
const LEGACY_TOKEN_KEYS = ['quorvanel_access_token', 'quorvanel_refresh_token'];

/**
 * Set by each successful `getMe` and cleared by `logout`. A failed profile request leaves it
 * unchanged.
 */
let lastVerifiedAccount: { userId: string; features: unknown } | null = null;

/**
 * Methods call one another through `authService`, not `this`, so they also work when passed on
 * without the object.
 */
export const authService = {
  async register(
    email: string,
    password: string,
    displayName: string,
    locale?: string,
    marketingOptIn?: boolean,
  ): Promise<AuthResult<Registration>> {
    if (!supabase) return NOT_CONFIGURED;
    const { data, error } = await supabase.signUp({
      email,
      password,
      options: { data: { full_name: displayName, locale: locale || browserLanguage() } },
    });
    if (error) return backendFailure(error, 'SIGNUP_FAILED');
    // Without a session the consent can't be sent yet, so it is stored under the new user's id. A
    // later `getMe` for that id sends it.
    if (marketingOptIn && data.user && !data.session) rememberMarketingOptIn(data.user.id);
    if (!data.session) return { ok: true, data: { needsEmailConfirmation: true, user: null } };

    const user = await authService.adoptSession(data.session.access_token);
    rememberAuthMethod('email');
    // `adoptSession` has already run `getMe`, but the consent wasn't stored then. It therefore
    // needs its own sending here, and only if storing it worked.
    if (marketingOptIn && rememberMarketingOptIn(user.id)) await sendPendingMarketingOptIn(user.id);
    return { ok: true, data: { needsEmailConfirmation: false, user } };
  },

  async login(email: string, password: string): Promise<AuthResult<{ user: ServerUserProfile }>> {
    if (!supabase) return NOT_CONFIGURED;
    const { data, error } = await supabase.signInWithPassword({ email, password });
    // The error can be null while the session is missing. The result is then `LOGIN_FAILED` with
    // "Login failed".
    if (error || !data.session) return backendFailure(error, 'LOGIN_FAILED', 'Login failed');
    const user = await authService.adoptSession(data.session.access_token);
    rememberAuthMethod('email');
    return { ok: true, data: { user } };
  },

  async requestPasswordReset(email: string): Promise<AuthResult<{ sent: true }>> {
    if (!supabase) return NOT_CONFIGURED;
    const { error } = await supabase.resetPasswordForEmail(email);
    return error ? backendFailure(error, 'RESET_FAILED') : { ok: true, data: { sent: true } };
  },

  /** Signs this device out. Rejects if the host may still have a copy of the session, but drops the token even then. */
  async logout(): Promise<void> {
    try {
      // The scope `local` ends only this session, not those on other devices. An error or a
      // timeout is just logged, so that the local cleanup below still runs.
      const result =
        supabase && (await withTimeLimit(supabase.signOut({ scope: 'local' }), SIGN_OUT_LIMIT_MS, 'No answer'));
      if (result?.error) console.warn('[auth] Supabase sign-out reported an error:', result.error.message);
    } catch (error) {
      console.warn('[auth] Supabase sign-out failed:', error);
    }
    try {
      // In the desktop app, the purge first runs the tasks that store data before a session ends,
      // so the API token is dropped only afterwards. Without a `catch`, a rejection still reaches
      // the caller once `finally` is done.
      await purgeSupabaseAuthStorage();
    } finally {
      lastVerifiedAccount = null;
      apiClient.clearTokens();
      removeLegacyTokens();
    }
  },

  async getMe(): Promise<AuthResult<ServerAccount>> {
    const reply = await apiClient.get<ServerAccount>('/v1/auth/me', forThisAccount());
    if (!reply.success || !reply.data) return profileFailure(reply, 'Failed to fetch profile');
    const account = reply.data;
    lastVerifiedAccount = { userId: account.user.id, features: account.features };
    // The account's id is known only now. A consent stored for another account is deleted instead
    // of sent, and a refused request is only logged, so it doesn't turn this result into a
    // failure.
    await sendPendingMarketingOptIn(account.user.id);
    return { ok: true, data: account };
  },

  /** Returns the features from the latest profile request, if it was for this user. */
  verifiedAccountFeatures(userId: string): unknown {
    // If `getMe` last loaded user "a", asking for "b" gives undefined, so one account never gets
    // the features of another.
    return lastVerifiedAccount?.userId === userId ? lastVerifiedAccount.features : undefined;
  },

  async updateProfile(changes: Partial<ServerUserProfile>): Promise<AuthResult<{ user: ServerUserProfile }>> {
    const reply = await apiClient.patch<{ user: ServerUserProfile }>('/v1/auth/me', changes, forThisAccount());
    if (!reply.success || !reply.data) return profileFailure(reply, 'Failed to update profile');
    return { ok: true, data: reply.data };
  },

  async uploadAvatar(file: File): Promise<AuthResult<{ user: ServerUserProfile }>> {
    const form = new FormData();
    form.set('file', file);
    const failure = { code: 'UPLOAD_FAILED', message: 'Avatar upload failed' };
    try {
      const reply = await postForm<{ user?: ServerUserProfile }>('/v1/auth/me/avatar', form);
      if (!reply.success) return { ok: false, error: reply.error ?? failure };
      // A successful reply without a user counts as a failure, because callers rely on
      // `data.user`.
      return reply.data?.user ? { ok: true, data: { user: reply.data.user } } : { ok: false, error: failure };
    } catch (error) {
      // A thrown error keeps the code `UPLOAD_FAILED`, but its own message replaces the general
      // one unless it is empty.
      const message = error instanceof Error && error.message ? error.message : failure.message;
      return { ok: false, error: { ...failure, message } };
    }
  },

  async deleteAvatar(): Promise<AuthResult<{ user: ServerUserProfile }>> {
    const reply = await apiClient.delete<{ user: ServerUserProfile }>('/v1/auth/me/avatar', forThisAccount());
    if (!reply.success || !reply.data) return profileFailure(reply, 'Failed to remove avatar');
    return { ok: true, data: reply.data };
  },

  /** Returns the user who is still signed in from the last run, or null. */
  async restoreSession(): Promise<ServerUserProfile | null> {
    removeLegacyTokens();
    // Without a configured backend, `result` is undefined and the method returns null below.
    const result = await supabase?.getSession();
    const accessToken = result?.data.session?.access_token;
    if (!accessToken || result?.error) return null;
    // A failed profile request also leads to null, for example when the server can't be reached.
    // That doesn't sign the Supabase client out.
    const account = await readAccountOf(accessToken);
    return account.ok ? account.data.user : null;
  },

  // Unlike `adoptSession`, this doesn't load the account, so `lastVerifiedAccount` stays as it is.
  updateTokens(accessToken: string): void {
    apiClient.setAccessToken(accessToken);
  },

  /** Signs the API client in with a new session. Rejects if that fails, unlike most of this service. */
  async adoptSession(accessToken: string): Promise<ServerUserProfile> {
    const account = await readAccountOf(accessToken);
    if (!account.ok) throw new Error(account.error.message || 'Failed to establish session');
    return account.data.user;
  },

  /** Web build only. On success the page navigates to the provider, so the promise never settles. */
  async loginWithOAuth(provider: 'google' | 'github'): Promise<AuthResult<never>> {
    if (isDesktopApp()) return OAUTH_NEEDS_BROWSER;
    if (!supabase) return NOT_CONFIGURED;
    // Stored before the redirect, because the page may be gone before a later line could run.
    rememberAuthMethod(provider);
    const { error } = await supabase.signInWithOAuth({ provider, options: { redirectTo: window.location.origin } });
    return error ? backendFailure(error, 'OAUTH_FAILED') : new Promise(() => {});
  },

  getLastAuthMethod(): AuthMethod | null {
    const method = readDeviceStorage(LAST_AUTH_METHOD_KEY);
    // The stored text may be anything, so values other than the three known methods count as none.
    return method === 'email' || method === 'google' || method === 'github' ? method : null;
  },

  onForceLogout(callback: () => void): void {
    apiClient.onForceLogout(callback);
  },
};

/**
 * Declared below the service that uses it, which works because the methods read it only when
 * called, after the module has loaded.
 */
const NOT_CONFIGURED: AuthResult<never> = {
  ok: false,
  error: {
    code: 'SUPABASE_NOT_CONFIGURED',
    message:
      'Sign-in is not configured in this build. Set AUTH_BACKEND_URL and AUTH_BACKEND_PUBLIC_KEY, then build again.',
  },
};

const OAUTH_NEEDS_BROWSER: AuthResult<never> = {
  ok: false,
  error: {
    code: 'OAUTH_UNAVAILABLE_DESKTOP',
    message:
      'OAuth redirects cannot run inside the Desktop renderer. Start Google or GitHub sign-in from the Desktop login screen instead.',
  },
};

/** Sets the token and loads its account. If that fails, removes the token again. */
async function readAccountOf(accessToken: string): Promise<AuthResult<ServerAccount>> {
  apiClient.setAccessToken(accessToken);
  // Taken after the token is set and before the request, so that it stands for this token's
  // account. Taken later, it could already be another user's.
  const identity = apiClient.captureAccountIdentity();
  const account = await authService.getMe();
  // Another user may have signed in during the request: keep their token.
  if (!account.ok && (!identity || apiClient.isAccountIdentityCurrent(identity))) apiClient.clearTokens();
  return account;
}

/**
 * Call this anew for each request, because it reads the identity of that moment.
 */
function forThisAccount(): RequestOptions {
  return { expectedAccountIdentity: apiClient.captureAccountIdentity() ?? undefined };
}

function profileFailure(reply: ApiEnvelope, message: string): AuthResult<never> {
  // `message` is used only for a successful reply without data, which gets the code `UNKNOWN`.
  // Otherwise the reply's own error is passed on.
  return { ok: false, error: reply.success ? { code: 'UNKNOWN', message } : reply.error };
}

function backendFailure(
  error: { name?: string; code?: string; message: string } | null,
  defaultCode: string,
  defaultMessage = '',
): AuthResult<never> {
  // The browser's own message, such as "Failed to fetch", doesn't help the user.
  if (error?.name === 'AuthRetryableFetchError') {
    return { ok: false, error: { code: 'NETWORK_ERROR', message: 'Unable to reach the server.' } };
  }
  // `||` also replaces empty strings. A sign-up error with the message "Weak" and no code becomes
  // `SIGNUP_FAILED` with "Weak".
  return { ok: false, error: { code: error?.code || defaultCode, message: error?.message || defaultMessage } };
}

function rememberAuthMethod(method: AuthMethod): void {
  writeDeviceStorage(LAST_AUTH_METHOD_KEY, method);
}

function removeLegacyTokens(): void {
  // A storage error is only logged, so that `restoreSession` and `logout` can go on.
  try {
    for (const key of LEGACY_TOKEN_KEYS) getBrowserStorage()?.removeItem(key);
  } catch (error) {
    console.warn('[auth] Failed to purge legacy plaintext tokens:', error);
  }
}
