import { API_BASE_URL, AUTH_BACKEND_URL, DEFAULT_API_BASE_URL } from '../../common/buildSettings';

const BUILT_API_BASE_URL = API_BASE_URL.trim() || DEFAULT_API_BASE_URL;

/**
 * Returns the URL at which this process reaches the API. The local cloud has a different port for each user-data
 * folder, which the launcher passes in `QUORVANEL_CLOUD_PORT`. The pages still use the URL in the build, and their
 * browser has a rule that redirects it.
 */
export function getApiBaseUrl(): string {
  const port = process.env.QUORVANEL_CLOUD_PORT;
  return port ? BUILT_API_BASE_URL.replace(/^(http:\/\/127\.0\.0\.1):\d+/, `$1:${port}`) : BUILT_API_BASE_URL;
}

/**
 * Returns the key under which the pages store the session, or undefined if the build has no valid authentication
 * backend.
 */
export function getConfiguredSessionStorageKey(): string | undefined {
  return deriveSessionStorageKey(AUTH_BACKEND_URL.trim());
}

export function deriveSessionStorageKey(backendUrl: string): string | undefined {
  if (!URL.canParse(backendUrl)) return undefined;
  const { protocol, username, password, hostname, pathname, search, hash } = new URL(backendUrl);
  const isBareOrigin = /^https?:$/.test(protocol) && !username && !password && pathname === '/' && !search && !hash;
  const project = hostname.split('.')[0] ?? '';
  return isBareOrigin && /^[\w-]+$/.test(project) ? `sb-${project}-auth-token` : undefined;
}

/**
 * Returns a string for the pair of endpoints that a local profile belongs to. With other endpoints, the same account is
 * another one.
 */
export function getProfileAuthority(backendUrl = AUTH_BACKEND_URL.trim(), apiBaseUrl = BUILT_API_BASE_URL): string {
  if (!deriveSessionStorageKey(backendUrl)) throw new Error('AUTH_BACKEND_URL is not a valid HTTP(S) URL');
  return `supabase=${normalizeUrl(backendUrl)}\0api=${normalizeUrl(apiBaseUrl)}`;
}

function normalizeUrl(address: string): string {
  const url = new URL(address);
  url.search = '';
  url.hash = '';
  return url.href.replace(/\/+$/, '');
}
