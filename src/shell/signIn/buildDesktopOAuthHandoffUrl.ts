import { WEB_APP_ORIGIN } from '../../foundation/siteLinks';

export type OAuthProvider = 'google' | 'github';

// Capital letters and digits without I, L, O and U.
const SESSION_ID = /^[0-9A-HJKMNP-TV-Z]{26}$/;
const NONCE = /^[\w-]{43}$/;

/** Returns the URL of the web app's page where the browser signs in for this installation. */
export function buildDesktopOAuthHandoffUrl(id: string, nonce: string, provider: OAuthProvider): string {
  if (!SESSION_ID.test(id) || !NONCE.test(nonce) || !['google', 'github'].includes(provider)) {
    throw new Error('Invalid Desktop OAuth handoff');
  }
  // In the fragment, which never reaches a server or its logs.
  return `${WEB_APP_ORIGIN}/#${new URLSearchParams({ 'desktop-oauth': '1', id, nonce, provider })}`;
}
