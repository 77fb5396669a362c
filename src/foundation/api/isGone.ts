import type { ApiEnvelope } from './apiClient';

/** Whether a deletion has reached its aim. What was deleted elsewhere meanwhile is gone as well. */
export function isGone(reply: ApiEnvelope<unknown>): boolean {
  return reply.success || reply.error.code === 'NOT_FOUND';
}
