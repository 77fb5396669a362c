import type { ServerUserProfile } from '../../foundation/account/userProfile';
import { openExternalLink } from '../../foundation/device/runtime';
import { t } from '../../i18n/translate';
import { adoptQrLoginSession } from '../../mirror/authSession';
import { buildDesktopOAuthHandoffUrl, type OAuthProvider } from './buildDesktopOAuthHandoffUrl';
import { createQrLoginSession, lifetimeOf } from './qrLoginApi';
import { waitForApproval } from './waitForApproval';

const RETRY_DELAY_MS = 1_200;
const PROVIDER_NAMES: Record<OAuthProvider, string> = { google: 'Google', github: 'GitHub' };

/**
 * Signs in with a provider in the system's browser, whose page then accepts a sign-in session of this installation.
 * Rejects with a message for the user, or with the signal's reason.
 */
export async function signInThroughBrowser(
  provider: OAuthProvider,
  signal: AbortSignal,
  onProgress: (notice: string) => void,
): Promise<ServerUserProfile> {
  const session = await createQrLoginSession(signal);
  const endsAt = performance.now() + lifetimeOf(session);
  openExternalLink(buildDesktopOAuthHandoffUrl(session.id, session.nonce, provider));
  onProgress(t('auth.desktop_oauth.opening', { provider: PROVIDER_NAMES[provider] }));

  const approved = await waitForApproval(session, {
    signal,
    retryDelayMs: RETRY_DELAY_MS,
    mayRetry: () => performance.now() < endsAt,
    onScanned: () => onProgress(t('auth.desktop_oauth.confirm_browser')),
  });
  if (!approved) throw new Error(t('auth.desktop_oauth.error'));
  const user = await adoptQrLoginSession(approved, signal);
  signal.throwIfAborted();
  return user;
}
