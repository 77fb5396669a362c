import { isOnline, watchConnection } from '../../foundation/api/connection';
import { classifyImFailure } from '../durable/classifyImFailure';
import { useImStore } from '../imStore';
import { QueuedRequestGate } from '../recovery/requestGuards';

export const IM_SYNC_INTERVAL_MS = 30_000;
export const IM_SYNC_JITTER_MS = 15_000;
export const IM_SYNC_MAX_BACKOFF_MS = 60_000;
const MAX_BACKOFF_EXPONENT = 5;
const BACKOFF_JITTER_MS = 1_000;

/**
 * Sends what is waiting and loads what has changed: when the window gets the focus, when the cloud reports a change,
 * and from time to time.
 */
export class ImSyncScheduler {
  private listeners: AbortController | null = null;
  private isRunning = false;
  private failureCount = 0;
  private timer: ReturnType<typeof setTimeout> | undefined;
  private readonly gate = new QueuedRequestGate();

  start(): void {
    if (this.listeners || typeof window === 'undefined') return;
    this.listeners = new AbortController();
    const { signal } = this.listeners;
    const wakeUp = () => this.wakeUp();
    window.addEventListener('focus', wakeUp, { signal });
    document.addEventListener('visibilitychange', () => (document.hidden ? clearTimeout(this.timer) : wakeUp()), {
      signal,
    });
    watchConnection((isConnected) => {
      useImStore.getState().setOffline(!isConnected);
      if (isConnected) wakeUp();
      else clearTimeout(this.timer);
    }, signal);
    wakeUp();
  }

  stop(): void {
    this.listeners?.abort();
    this.listeners = null;
    clearTimeout(this.timer);
    this.gate.reset();
  }

  wakeFromRealtime(): void {
    this.wakeUp();
  }

  private canRun(): boolean {
    return this.listeners !== null && isOnline() && !document.hidden;
  }

  private wakeUp(): void {
    if (!this.canRun() || this.gate.request(this.isRunning) === 'queued') return;
    clearTimeout(this.timer);
    void this.run();
  }

  private async run(): Promise<void> {
    if (!this.canRun() || this.isRunning) return;
    this.isRunning = true;
    try {
      await catchUp();
      const { status, syncStatus } = useImStore.getState();
      this.failureCount = status === 'error' || syncStatus === 'error' ? this.failureCount + 1 : 0;
    } catch (error) {
      console.warn('[im] A sync pass ended early:', error);
    } finally {
      this.isRunning = false;
      if (this.gate.takeQueued() && this.canRun()) void this.run();
      else this.scheduleNext();
    }
  }

  /** Polling, with exponential backoff after failures. */
  private scheduleNext(): void {
    clearTimeout(this.timer);
    if (!this.canRun()) return;
    const backoffMs = IM_SYNC_INTERVAL_MS * 2 ** Math.min(this.failureCount, MAX_BACKOFF_EXPONENT);
    const delayMs =
      this.failureCount === 0
        ? IM_SYNC_INTERVAL_MS + Math.random() * IM_SYNC_JITTER_MS
        : Math.min(IM_SYNC_MAX_BACKOFF_MS, backoffMs) + Math.random() * BACKOFF_JITTER_MS;
    this.timer = setTimeout(() => void this.run(), delayMs);
  }
}

async function catchUp(): Promise<void> {
  const { failure, hydrate, ownerId, status } = useImStore.getState();
  // The cloud couldn't be reached when Messages were opened, and nothing else retries that.
  if (status === 'error' && ownerId && classifyImFailure(failure) === 'retryable') await hydrate(ownerId, true);
  const { recoverDifference, recoverGroupCommands, recoverOutbox } = useImStore.getState();
  await recoverGroupCommands();
  await recoverOutbox();
  await recoverDifference();
}

export const imSyncScheduler = new ImSyncScheduler();
