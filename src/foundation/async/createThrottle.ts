/** Throttled: does the work once for all calls of `soon` within the interval. The first one does it at once. */
export function createThrottle(work: () => void, intervalMs: number) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let lastAt = Number.NEGATIVE_INFINITY;

  function cancel(): void {
    clearTimeout(timer);
    timer = undefined;
  }

  function now(): void {
    cancel();
    lastAt = performance.now();
    work();
  }

  return {
    soon(): void {
      // Timers of a hidden window run late by seconds, so a call does the work itself when its time has come.
      const waitMs = lastAt + intervalMs - performance.now();
      if (waitMs <= 0) now();
      else timer ??= setTimeout(now, waitMs);
    },
    now,
    cancel,
  };
}
