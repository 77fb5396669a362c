import { formatLiveElapsed } from './formatElapsed';

const SHOWN_FROM_MS = 1000;

/** The time after the label of a running step. Hidden during the first second. */
export function RunningTime({ elapsedMs }: { elapsedMs: number }) {
  if (elapsedMs < SHOWN_FROM_MS) return null;
  return <span className="qv-reply-step-time">· {formatLiveElapsed(elapsedMs)}</span>;
}
