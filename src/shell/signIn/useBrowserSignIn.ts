/*
 * Holds the state of a browser sign-in for the screen: which provider is pending, and the
 * controller that can cancel it. An attempt ends by success, failure or cancellation, and `end`
 * then clears the provider and the notice.
 */
import { useEffect, useRef, useState } from 'react';
import type { ServerUserProfile } from '../../foundation/account/userProfile';
import { t } from '../../i18n/translate';
import type { OAuthProvider } from './buildDesktopOAuthHandoffUrl';
import { explainStorageFailure } from './explainStorageFailure';
import { signInThroughBrowser } from './signInThroughBrowser';

interface Reports {
  onSignedIn(user: ServerUserProfile): void;
  setError(message: string | null): void;
  setNotice(message: string | null): void;
}

/**
 * Signs in with a provider in the system's browser. There is at most one attempt at a time, which is cancelled when the
 * screen closes.
 */
export function useBrowserSignIn({ onSignedIn, setError, setNotice }: Reports) {
  const [provider, setProvider] = useState<OAuthProvider | null>(null);
  const attempt = useRef<AbortController | null>(null);
  useEffect(() => () => attempt.current?.abort(), []);

  async function startDesktopOAuthHandoff(chosen: OAuthProvider) {
    attempt.current?.abort();
    const current = new AbortController();
    attempt.current = current;
    setProvider(chosen);
    setError(null);
    try {
      const user = await signInThroughBrowser(chosen, current.signal, setNotice);
      // Comes before the callback, because it clears the notice and the screen then sets its own.
      end();
      onSignedIn(user);
    } catch (error) {
      // Whoever aborted has already cleaned up or started a new attempt, whose state `end` would
      // clear.
      if (current.signal.aborted) return;
      end();
      // An error without a message, or a thrown value that isn't an `Error`, leads to the generic
      // text.
      const known = explainStorageFailure(error) ?? (error instanceof Error && error.message);
      setError(known || t('auth.email.error_generic'));
    }
  }

  function end() {
    attempt.current = null;
    setProvider(null);
    setNotice(null);
  }

  function cancelDesktopOAuthHandoff() {
    attempt.current?.abort();
    end();
  }

  return { provider, startDesktopOAuthHandoff, cancelDesktopOAuthHandoff };
}
