/** Ends at once when the signal is aborted, and doesn't fail then: ask the signal afterwards. */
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
