import { API_BASE_URL, DEFAULT_API_BASE_URL } from '../../../common/buildSettings';
import { parseJsonObject, textOf } from '../../../common/jsonObject';
import { parseWithPlainNames } from '../../../common/plainName';
import { t } from '../../i18n/translate';
import { encodeJson } from './encodeJson';
import { fetchInTime, fetchReply } from './fetchInTime';

export interface ApiError {
  code: string;
  message: string;
  /** Only set if the server responded. */
  httpStatus?: number;
}

/** Every REST call resolves to this, and never rejects. `data` is missing if the response had no body. */
export type ApiEnvelope<Data = unknown> = { success: true; data: Data } | { success: false; error: ApiError };

/**
 * The account for which a task was started. Capture it once, pass it with each request, and compare it after each wait.
 */
export interface AccountIdentity {
  accountId: string;
  /** Grows at every sign-in, sign-out and account change, not when a token is refreshed. */
  epoch: number;
}

export interface RequestContext {
  method: string;
  url: string;
  accessToken: string | null;
  isRetry: boolean;
  attempt: number;
}

export interface RequestOptions {
  /** A function is called again for each attempt. Authorization and Content-Type are always set by the client. */
  headers?: Record<string, string> | ((context: RequestContext) => Promise<Record<string, string>>);
  signal?: AbortSignal;
  /** How long the server may send nothing. Increase it for requests that take the server longer. */
  silenceLimitMs?: number;
  /** Called with each response before its body is read. Resolves to 'retry' to repeat the request, at most once. */
  handleResponse?: (reply: Response, context: RequestContext) => Promise<unknown>;
  expectedAccountIdentity?: AccountIdentity;
}

interface RefreshOwner {
  accessToken: string;
  identity: AccountIdentity | null;
}

export class ApiAccountIdentityChangedError extends Error {
  override readonly name = 'ApiAccountIdentityChangedError';
  readonly code = 'AUTH_ACCOUNT_CHANGED';

  constructor() {
    super('The authenticated account changed while the request was being prepared.');
  }
}

/**
 * A refresh handler throws this if the authentication backend can't be reached. The session may still be valid, so the
 * user stays signed in.
 */
export class AuthUnreachableError extends Error {}

const AUTH_REFRESH_CODES: readonly unknown[] = ['AUTH_MISSING', 'AUTH_INVALID', 'AUTH_EXPIRED'];

const accountChangeListeners = new Set<() => void>();

/** Calls the listener at every sign-in, sign-out and account change, just before the new token takes effect. */
export function subscribeAccountChange(listener: () => void): () => void {
  accountChangeListeners.add(listener);
  return () => {
    accountChangeListeners.delete(listener);
  };
}

/** Returns the account id in a token, or null. */
export function accessTokenSubject(token: string | null): string | null {
  return textOf(accessTokenClaims(token).sub) || null;
}

/**
 * Returns the claims of a JSON Web Token, or an empty object if it is invalid. Doesn't check the signature, which only
 * the server can do.
 */
export function accessTokenClaims(token: string | null): Record<string, unknown> {
  const parts = token?.split('.') ?? [];
  if (parts.length !== 3 || !parts[1]) return {};
  try {
    const bytes = Uint8Array.from(atob(parts[1].replace(/-/g, '+').replace(/_/g, '/')), (char) => char.charCodeAt(0));
    return parseJsonObject(new TextDecoder().decode(bytes)) ?? {};
  } catch {
    return {}; // not base64
  }
}

export function resolveApiBaseUrl(): string {
  return API_BASE_URL.replace(/\/+$/, '') || DEFAULT_API_BASE_URL;
}

export class ApiClient {
  private baseUrl: string;
  private accessToken: string | null = null;
  /** The account id in the token. Cached, because a stream compares it at every event. */
  private accountId: string | null = null;
  private accountIdentityEpoch = 0;
  private refreshInFlight: Promise<boolean> | null = null;
  private refreshOwner: RefreshOwner | null = null;
  /** Whether the last refresh failed because the authentication backend was unreachable. */
  private isAuthUnreachable = false;
  private onLogout: (() => void) | null = null;
  private refreshHandler: (() => Promise<string | null>) | null = null;

  constructor(options: { baseUrl?: string } = {}) {
    this.baseUrl = options.baseUrl ?? resolveApiBaseUrl();
  }

  setAccessToken(token: string | null): void {
    this.replaceAccessToken(token);
  }

  clearTokens(): void {
    this.replaceAccessToken(null);
  }

  /** Returns null if no user is signed in. */
  captureAccountIdentity(): AccountIdentity | null {
    return this.accountId ? { accountId: this.accountId, epoch: this.accountIdentityEpoch } : null;
  }

  isAccountIdentityCurrent(identity: AccountIdentity): boolean {
    return identity.epoch === this.accountIdentityEpoch && identity.accountId === this.accountId;
  }

  assertAccountIdentity(identity: AccountIdentity): void {
    if (!this.isAccountIdentityCurrent(identity)) throw new ApiAccountIdentityChangedError();
  }

  get hasToken(): boolean {
    return this.accessToken !== null;
  }

  /** Returns the header for multipart requests, which are sent outside this client and get no token refresh. */
  authHeader(): Record<string, string> {
    return this.accessToken ? { Authorization: `Bearer ${this.accessToken}` } : {};
  }

  /** The callback runs when the server refuses the token and it can't be refreshed. */
  onForceLogout(callback: () => void): void {
    this.onLogout = callback;
  }

  setRefreshHandler(handler: () => Promise<string | null>): void {
    this.refreshHandler = handler;
  }

  setBaseUrl(baseUrl: string): void {
    this.baseUrl = baseUrl;
  }

  getBaseUrl(): string {
    return this.baseUrl;
  }

  get<Data = unknown>(path: string, options?: RequestOptions): Promise<ApiEnvelope<Data>> {
    return this.request('GET', path, undefined, options);
  }

  post<Data = unknown>(path: string, body?: unknown, options?: RequestOptions): Promise<ApiEnvelope<Data>> {
    return this.request('POST', path, body, options);
  }

  put<Data = unknown>(path: string, body?: unknown, options?: RequestOptions): Promise<ApiEnvelope<Data>> {
    return this.request('PUT', path, body, options);
  }

  patch<Data = unknown>(path: string, body?: unknown, options?: RequestOptions): Promise<ApiEnvelope<Data>> {
    return this.request('PATCH', path, body, options);
  }

  delete<Data = unknown>(path: string, options?: RequestOptions): Promise<ApiEnvelope<Data>> {
    return this.request('DELETE', path, undefined, options);
  }

  deleteWithBody<Data = unknown>(path: string, body: unknown, options?: RequestOptions): Promise<ApiEnvelope<Data>> {
    return this.request('DELETE', path, body, options);
  }

  /**
   * Sends a request at most three times: once, again if `handleResponse` asks for it, and again after a token refresh.
   */
  async request<Data = unknown>(
    method: string,
    path: string,
    body?: unknown,
    options: RequestOptions = {},
  ): Promise<ApiEnvelope<Data>> {
    const url = this.baseUrl + path;
    const { expectedAccountIdentity, handleResponse, signal, silenceLimitMs } = options;
    const assertSameAccount = () => {
      if (expectedAccountIdentity) this.assertAccountIdentity(expectedAccountIdentity);
    };
    let isRepeatedByCaller = false;
    let isRepeatedAfterRefresh = false;
    let isSent = false;

    try {
      const content = body === undefined ? undefined : await encodeJson(body);
      for (let attempt = 0; ; attempt++) {
        isSent = false;
        assertSameAccount();
        const token = this.accessToken;
        const epoch = this.accountIdentityEpoch;
        const isRetry = isRepeatedByCaller || isRepeatedAfterRefresh;
        const context: RequestContext = { method, url, accessToken: token, isRetry, attempt };
        const callerHeaders =
          typeof options.headers === 'function' ? await options.headers(context) : (options.headers ?? {});
        assertSameAccount();

        isSent = true;
        const reply = await fetchInTime(url, {
          method,
          headers: requestHeaders(callerHeaders, body !== undefined, token),
          body: content,
          // Otherwise the browser would store each response unencrypted on the disk, and keep it after the chat is
          // deleted or the user signs out.
          cache: 'no-store',
          signal,
          silenceLimitMs,
        });
        assertSameAccount();

        if (handleResponse) {
          const wish = await handleResponse(reply, context);
          assertSameAccount();
          if (wish === 'retry' && !isRepeatedByCaller) {
            discardBody(reply);
            isRepeatedByCaller = true;
            continue;
          }
        }

        const text = await reply.text();
        assertSameAccount();

        if (token && isRefusedToken(reply.status, text)) {
          const isRenewed = !isRepeatedAfterRefresh && (await this.renewRefusedToken(token, epoch));
          assertSameAccount();
          if (isRenewed) {
            isRepeatedAfterRefresh = true;
            continue;
          }
          if (token === this.accessToken && !this.isAuthUnreachable) this.handleForceLogout();
        }
        return readEnvelope<Data>(reply, text);
      }
    } catch (error) {
      return { success: false, error: describeFailure(error, { method, path, isSent, signal }) };
    }
  }

  /**
   * Opens an event stream. Resolves to the raw response, even for an error status. Rejects if the network fails or
   * `signal` aborts.
   */
  async streamSSE(
    path: string,
    body: unknown,
    signal?: AbortSignal,
    identity?: AccountIdentity | null,
  ): Promise<Response> {
    const assertSameAccount = () => {
      if (identity) this.assertAccountIdentity(identity);
    };

    const content = await encodeJson(body);
    for (let isRetry = false; ; isRetry = true) {
      assertSameAccount();
      const token = this.accessToken;
      const epoch = this.accountIdentityEpoch;
      const reply = await fetchReply(this.baseUrl + path, {
        method: 'POST',
        headers: { ...requestHeaders({}, true, token), Accept: 'text/event-stream' },
        body: content,
        signal,
      });
      try {
        assertSameAccount();
        if (reply.status !== 401 || !token) return reply;
        const isRenewed = !isRetry && (await this.renewRefusedToken(token, epoch));
        assertSameAccount();
        if (!isRenewed) {
          if (token === this.accessToken && !this.isAuthUnreachable) this.handleForceLogout();
          return reply;
        }
      } catch (error) {
        discardBody(reply);
        throw error;
      }
      discardBody(reply);
    }
  }

  /**
   * Single flight: all callers of one account share one refresh. Callers of another account wait until it has finished,
   * then start their own.
   */
  async attemptTokenRefresh(): Promise<boolean> {
    const token = this.accessToken;
    if (!this.refreshHandler || !token) return false;
    const identity = this.captureAccountIdentity();

    if (this.refreshInFlight && this.refreshOwner) {
      const running = this.refreshInFlight;
      if (this.isSameRefreshOwner(this.refreshOwner, token, identity)) return running;
      await running;
      this.forgetRefresh(running);
      return this.isRefreshCallerCurrent(token, identity) ? this.attemptTokenRefresh() : false;
    }

    const refresh = this.performTokenRefresh(this.refreshHandler, token, identity);
    this.refreshInFlight = refresh;
    this.refreshOwner = { accessToken: token, identity };
    const isRefreshed = await refresh;
    this.forgetRefresh(refresh);
    return isRefreshed;
  }

  /** Gets a newer token of the same account if needed. Returns whether the refused request can be repeated with it. */
  private async renewRefusedToken(refused: string, epoch: number): Promise<boolean> {
    if (epoch !== this.accountIdentityEpoch) return false;
    // Another request may already have refreshed the same expired token.
    return refused !== this.accessToken || this.attemptTokenRefresh();
  }

  private async performTokenRefresh(
    obtainToken: () => Promise<string | null>,
    token: string,
    identity: AccountIdentity | null,
  ): Promise<boolean> {
    try {
      const newToken = await obtainToken();
      this.isAuthUnreachable = false;
      if (!newToken || !this.isRefreshCallerCurrent(token, identity)) return false;
      if (identity && accessTokenSubject(newToken) !== identity.accountId) return false;
      this.setAccessToken(newToken);
      return true;
    } catch (error) {
      // The caller doesn't need the reason: there is no new token.
      this.isAuthUnreachable = error instanceof AuthUnreachableError;
      return false;
    }
  }

  private forgetRefresh(refresh: Promise<boolean>): void {
    if (this.refreshInFlight !== refresh) return;
    this.refreshInFlight = null;
    this.refreshOwner = null;
  }

  private isSameRefreshOwner(owner: RefreshOwner, token: string, identity: AccountIdentity | null): boolean {
    if (owner.identity && identity) {
      return owner.identity.accountId === identity.accountId && owner.identity.epoch === identity.epoch;
    }
    return !owner.identity && !identity && owner.accessToken === token;
  }

  private isRefreshCallerCurrent(token: string, identity: AccountIdentity | null): boolean {
    return identity ? this.isAccountIdentityCurrent(identity) : this.accessToken === token;
  }

  private handleForceLogout(): void {
    this.clearTokens();
    this.onLogout?.();
  }

  private replaceAccessToken(token: string | null): void {
    if (detectAccountChange(this.accessToken, token)) this.accountIdentityEpoch++;
    this.accessToken = token;
    this.accountId = accessTokenSubject(token);
  }
}

export const apiClient = new ApiClient();

/**
 * Returns whether the account changes. If so, first notifies the listeners, while the old token and epoch are still
 * set.
 */
function detectAccountChange(oldToken: string | null, newToken: string | null): boolean {
  const oldSubject = accessTokenSubject(oldToken);
  if (oldToken === newToken || (oldSubject && oldSubject === accessTokenSubject(newToken))) return false;
  for (const listener of [...accountChangeListeners]) {
    try {
      listener();
    } catch {
      // A listener that fails must not stop the other listeners or the new token.
    }
  }
  return true;
}

function requestHeaders(
  callerHeaders: Record<string, string>,
  hasBody: boolean,
  token: string | null,
): Record<string, string> {
  const ownNames = ['authorization', 'content-type'];
  const headers = Object.fromEntries(
    Object.entries(callerHeaders).filter(([name]) => !ownNames.includes(name.toLowerCase())),
  );
  if (hasBody) headers['Content-Type'] = 'application/json';
  if (token) headers.Authorization = `Bearer ${token}`;
  return headers;
}

function discardBody(reply: Response): void {
  reply.body?.cancel().catch(() => {});
}

function isRefusedToken(status: number, text: string): boolean {
  if (status !== 401) return false;
  try {
    return AUTH_REFRESH_CODES.includes(JSON.parse(text)?.error?.code);
  } catch {
    return false;
  }
}

function readEnvelope<Data>(reply: Response, text: string): ApiEnvelope<Data> {
  const httpError: ApiError = {
    code: 'HTTP_ERROR',
    message: `Request failed with HTTP status ${reply.status}.`,
    httpStatus: reply.status,
  };
  if (text.trim() === '') {
    return reply.ok ? ({ success: true } as ApiEnvelope<Data>) : { success: false, error: httpError };
  }
  // If a request is too large, a proxy responds with its own HTML page. The caller needs the status, to send less.
  const envelope = reply.status === 413 ? { success: false, ...parseJsonObject(text) } : parseWithPlainNames(text);
  if (typeof envelope?.success !== 'boolean') throw new Error('The reply is not an API envelope');
  if (envelope.success) return envelope;
  return { ...envelope, error: { ...httpError, ...envelope.error, httpStatus: reply.status } };
}

function describeFailure(
  error: unknown,
  request: { method: string; path: string; isSent: boolean; signal?: AbortSignal },
): ApiError {
  if (error instanceof ApiAccountIdentityChangedError) {
    return { code: error.code, message: 'Request canceled because the authenticated account changed.' };
  }
  const isOutOfTime = error instanceof Error && error.name === 'TimeoutError';
  if (!isOutOfTime && (request.signal?.aborted || (error instanceof Error && error.name === 'AbortError'))) {
    return { code: 'REQUEST_ABORTED', message: 'Request canceled.' };
  }
  if (request.isSent) {
    console.error(`[api-client] ${request.method} ${request.path} failed:`, error);
    return { code: 'NETWORK_ERROR', message: t('auth.email.error_network') };
  }
  // Not logged: the `headers` callback signs requests, so its errors may contain key material.
  console.error(`[api-client] ${request.method} ${request.path} request setup failed`);
  return { code: 'REQUEST_SETUP_FAILED', message: 'Secure request preparation failed on this device.' };
}
