import { formatLiveElapsed } from './formatElapsed';

const SHOWN_FROM_MS = 1000;

/** Stands behind the label of a step that runs. The first second passes without it. */
export function RunningTime({ elapsedMs }: { elapsedMs: number }) {
  if (elapsedMs < SHOWN_FROM_MS) return null;
  return <span className="qv-reply-step-time">· {formatLiveElapsed(elapsedMs)}</span>;
}
