/** Throttle: runs `work` at most once per interval, however often `soon` is called. The first call runs it at once. */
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
      // Timers of a hidden window can be seconds late, so a call runs the work itself if it is due.
      const waitMs = lastAt + intervalMs - performance.now();
      if (waitMs <= 0) now();
      else timer ??= setTimeout(now, waitMs);
    },
    now,
    cancel,
  };
}
