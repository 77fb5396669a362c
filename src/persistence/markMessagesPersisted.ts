import type { Message } from '../foundation/records/message';

/** For whoever stores a message itself: it is not written again when it arrives in the chat store. */
export function markMessagesPersisted(_messages: readonly Message[]): void {
  throw new Error('markMessagesPersisted is not built yet');
}
