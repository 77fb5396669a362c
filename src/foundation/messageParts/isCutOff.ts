import type { Message } from '../records/message';

/** The reply ends in the middle: it was stopped, the connection broke, or it had used all its tokens. */
export function isCutOff({ status, meta }: Pick<Message, 'status' | 'meta'>): boolean {
  return status !== 'complete' || meta?.isUsedUp === true;
}
