import { pause } from '../../foundation/async/pause';
import { type ApprovedSession, pollQrLoginSession, type QrLoginSession, type QrLoginStatus } from './qrLoginApi';

interface ApprovalOptions {
  signal: AbortSignal;
  /** The pause after a failed poll, for example while the network is down. */
  retryDelayMs: number;
  /**
   * Called after each failed poll. Return false to stop waiting. By default the wait continues until the server
   * responds.
   */
  mayRetry?: () => boolean;
  onScanned(): void;
}

/**
 * Waits until another device accepts the session. Resolves to null if the session ends without that. Rejects only if it
 * is cancelled.
 */
export async function waitForApproval(
  { id, poll_secret }: QrLoginSession,
  { signal, retryDelayMs, mayRetry = () => true, onScanned }: ApprovalOptions,
): Promise<ApprovedSession | null> {
  for (;;) {
    let answer: QrLoginStatus;
    try {
      answer = await pollQrLoginSession(id, poll_secret, { wait: true, signal });
    } catch {
      signal.throwIfAborted();
      if (!mayRetry()) return null;
      await pause(retryDelayMs, signal);
      signal.throwIfAborted();
      continue;
    }
    signal.throwIfAborted();
    if (answer.status === 'scanned') onScanned();
    else if (answer.status !== 'pending') return (answer.status === 'approved' && answer.session) || null;
  }
}
