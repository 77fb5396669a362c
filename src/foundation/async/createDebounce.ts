interface DebounceTimes {
  quietMs: number;
  /** Calls that never pause put the work off no longer than this. */
  longestMs: number;
}

/** Debounced, with a longest wait: does the work once `soon` has not been called for a while. */
export function createDebounce(work: () => unknown, { quietMs, longestMs }: DebounceTimes) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let firstAt = 0;

  function cancel(): void {
    clearTimeout(timer);
    timer = undefined;
  }

  return {
    soon(): void {
      if (timer === undefined) firstAt = Date.now();
      clearTimeout(timer);
      const restMs = Math.max(0, firstAt + longestMs - Date.now());
      timer = setTimeout(
        () => {
          timer = undefined;
          work();
        },
        Math.min(quietMs, restMs),
      );
    },
    cancel,
  };
}
