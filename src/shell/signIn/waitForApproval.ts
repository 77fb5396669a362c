import { pause } from '../../foundation/async/pause';
import { type ApprovedSession, pollQrLoginSession, type QrLoginSession, type QrLoginStatus } from './qrLoginApi';

interface ApprovalOptions {
  signal: AbortSignal;
  /** The pause after a poll that failed, as while the network is down. */
  retryDelayMs: number;
  /** Asked after each failed poll; false ends the wait. Default: go on until the server gives an answer. */
  mayRetry?: () => boolean;
  onScanned(): void;
}

/** Waits until somebody accepts the session; null when it ends without that. Fails only when it is cancelled. */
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
