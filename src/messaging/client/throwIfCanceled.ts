/** Returns the signal's own reason if that is an error, so that callers can see why the work was cancelled. */
export function cancelReasonOf(signal: AbortSignal | undefined, message: string): Error {
  return signal?.reason instanceof Error ? signal.reason : new DOMException(message, 'AbortError');
}

export function throwIfCanceled(signal: AbortSignal | undefined, message: string): void {
  if (signal?.aborted) throw cancelReasonOf(signal, message);
}
