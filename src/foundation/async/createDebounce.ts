interface DebounceTimes {
  quietMs: number;
  /** The longest delay, even if the calls never pause. */
  longestMs: number;
}

/** Debounce with a maximum delay: runs `work` once `soon` hasn't been called for `quietMs`. */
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
