import type { Message } from '../records/message';

/** Returns whether the reply is incomplete: it was stopped, the connection broke, or it reached its token limit. */
export function isCutOff({ status, meta }: Pick<Message, 'status' | 'meta'>): boolean {
  return status !== 'complete' || meta?.isUsedUp === true;
}
