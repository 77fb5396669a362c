/** Throws the signal's own reason where that is an error, so that callers can tell who canceled. */
export function throwIfCanceled(signal: AbortSignal | undefined, message: string): void {
  if (!signal?.aborted) return;
  throw signal.reason instanceof Error ? signal.reason : new DOMException(message, 'AbortError');
}
