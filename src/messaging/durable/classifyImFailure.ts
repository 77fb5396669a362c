const RETRYABLE_CODES = ['NETWORK_ERROR', 'RATE_LIMITED', 'INTERNAL_ERROR', 'AUTH_UNAVAILABLE', 'REMOTE_UNAVAILABLE'];

/** Whether the same request can succeed later, for example after an expired token was renewed. */
export function classifyImFailure(
  error: { code?: string; httpStatus?: number } | null | undefined,
): 'retryable' | 'terminal' {
  const status = error?.httpStatus ?? 0;
  const isPassing = status === 401 || status === 429 || status >= 500;
  return RETRYABLE_CODES.includes(error?.code ?? '') || isPassing ? 'retryable' : 'terminal';
}

/** Calls `drop` if the request would be refused every time. Resolves to the kind of failure. */
export async function settleImFailure(
  error: { code?: string; httpStatus?: number } | null | undefined,
  drop: () => Promise<unknown>,
): Promise<'retryable' | 'terminal'> {
  const kind = classifyImFailure(error);
  if (kind === 'terminal') await drop();
  return kind;
}
