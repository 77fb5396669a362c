import { useEffect, useEffectEvent, useState } from 'react';
import { useUserStore } from '../../foundation/account/userStore';
import { pause } from '../../foundation/async/pause';
import { adoptQrLoginSession } from '../../mirror/authSession';
import { explainFullDisk } from './explainStorageFailure';
import { createQrLoginSession, lifetimeOf } from './qrLoginApi';
import { waitForApproval } from './waitForApproval';

const RETRY_DELAY_MS = 1_500;

export type QrLoginState =
  | { status: 'creating' }
  | { status: 'active' | 'scanned' | 'authenticating' | 'expired'; payload: string }
  /** The message is empty if the cause is unknown. */
  | { status: 'error'; message: string };

interface QrLoginOptions {
  onAuthenticated(): void;
  /** Replaces an expired code automatically. */
  autoRefresh: boolean;
}

/** Creates a sign-in session, and waits for another device to accept it until the component is removed. */
export function useQrLogin(options: QrLoginOptions): { state: QrLoginState; refresh(): void } {
  const [state, setState] = useState<QrLoginState>({ status: 'creating' });
  const [run, setRun] = useState(0);
  const onAuthenticated = useEffectEvent(options.onAuthenticated);
  const isRefreshedAlone = useEffectEvent(() => options.autoRefresh);
  const refresh = () => setRun((current) => current + 1);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new run starts over with a new session
  useEffect(() => {
    const cancellation = new AbortController();
    const { signal } = cancellation;

    async function signIn() {
      setState({ status: 'creating' });
      const session = await createQrLoginSession(signal);
      const endsAt = performance.now() + lifetimeOf(session);
      const show = (status: 'active' | 'scanned' | 'authenticating' | 'expired') =>
        setState({ status, payload: session.qr_payload });
      show('active');
      const approved = await waitForApproval(session, {
        signal,
        retryDelayMs: RETRY_DELAY_MS,
        onScanned: () => show('scanned'),
      });
      if (!approved) {
        if (!isRefreshedAlone()) return show('expired');
        // Waits if the session ended early. Otherwise a server that ends every session at once would get requests
        // without a pause.
        const isInTime = performance.now() >= endsAt;
        if (!isInTime) await pause(RETRY_DELAY_MS, signal);
        signal.throwIfAborted();
        return refresh();
      }

      show('authenticating');
      const user = await adoptQrLoginSession(approved, signal);
      signal.throwIfAborted();
      await useUserStore.getState().login(user);
      onAuthenticated();
    }

    signIn().catch((error: unknown) => {
      if (signal.aborted) return;
      const known = explainFullDisk(error) ?? (error instanceof Error ? error.message : '');
      setState({ status: 'error', message: known });
    });
    return () => cancellation.abort();
  }, [run]);

  return { state, refresh };
}
