/** Waits for the delay, or until the signal aborts. Never rejects, so check the signal afterwards. */
export function pause(delayMs: number, signal?: AbortSignal): Promise<void> {
  return new Promise((resolve) => {
    function end(): void {
      clearTimeout(timer);
      signal?.removeEventListener('abort', end);
      resolve();
    }
    const timer = setTimeout(end, delayMs);
    signal?.addEventListener('abort', end);
  });
}
