import type { ApiEnvelope } from './apiClient';

/** Returns whether the record no longer exists after a deletion. It may already have been deleted elsewhere. */
export function isGone(reply: ApiEnvelope<unknown>): boolean {
  return reply.success || reply.error.code === 'NOT_FOUND';
}
