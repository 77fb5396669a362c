/** Delays in this range are debounces and intervals, which run fifty times as fast here. Longer ones are timeouts. */
const RHYTHM_MS = { from: 1_000, to: 10_000 };

type Timer = ReturnType<typeof setTimeout>;

/** Creates the timers of one page, which can be stopped together. */
export function createPageTimers() {
  const running = new Set<Timer>();
  const speedUp = (delayMs: number) => (delayMs >= RHYTHM_MS.from && delayMs <= RHYTHM_MS.to ? delayMs / 50 : delayMs);

  function clear(timer?: Timer): void {
    clearTimeout(timer);
    if (timer) running.delete(timer);
  }

  return {
    setTimeout(callback: () => void, delayMs = 0): Timer {
      const timer = setTimeout(() => {
        running.delete(timer);
        callback();
      }, speedUp(delayMs));
      running.add(timer);
      return timer;
    },
    setInterval(callback: () => void, delayMs = 0): Timer {
      const timer = setInterval(callback, speedUp(delayMs));
      running.add(timer);
      return timer;
    },
    clearTimeout: clear,
    clearInterval: clear,
    stopAll(): void {
      for (const timer of running) clear(timer);
    },
  };
}
