const RETRYABLE_CODES = ['NETWORK_ERROR', 'RATE_LIMITED', 'INTERNAL_ERROR', 'AUTH_UNAVAILABLE', 'REMOTE_UNAVAILABLE'];

/** Whether the same request can succeed later. */
export function classifyImFailure(
  error: { code?: string; httpStatus?: number } | null | undefined,
): 'retryable' | 'terminal' {
  const status = error?.httpStatus ?? 0;
  return RETRYABLE_CODES.includes(error?.code ?? '') || status === 429 || status >= 500 ? 'retryable' : 'terminal';
}

/** Drops what would be refused each time. */
export async function settleImFailure(
  error: { code?: string; httpStatus?: number } | null | undefined,
  drop: () => Promise<unknown>,
): Promise<'retryable' | 'terminal'> {
  const kind = classifyImFailure(error);
  if (kind === 'terminal') await drop();
  return kind;
}
