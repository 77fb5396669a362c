import type { ImOutboxCommand } from '../durable/imOutboxCommand';
import type { ImConversation } from '../wire/conversations';
import { runWithConcurrency } from './runWithConcurrency';

export type OutboxAuthorization =
  { status: 'authorized'; conversation: ImConversation } | { status: 'not_found' } | { status: 'retry' };

/** Checks which of the stored messages can still be sent, because their conversations may have been deleted since. */
export async function authorizeOutboxBootstrap(
  records: readonly ImOutboxCommand[],
  knownIds: ReadonlySet<string>,
  isCurrent: () => boolean,
  authorize: (conversationId: string) => Promise<OutboxAuthorization>,
  concurrency = 4,
) {
  if (!Number.isInteger(concurrency) || concurrency < 1) {
    throw new RangeError('IM_OUTBOX_BOOTSTRAP_INVALID_CONCURRENCY');
  }
  const result = {
    sendableRecords: [] as ImOutboxCommand[],
    authorizedConversations: [] as ImConversation[],
    removedConversationIds: [] as string[],
    unresolved: false,
    canceled: false,
  };
  const ids = [...new Set(records.map(({ conversationId }) => conversationId))];
  const answers = new Map<string, OutboxAuthorization>();
  const lookUp = async (id: string) => {
    if (isCurrent()) answers.set(id, await authorize(id).catch(() => ({ status: 'retry' as const })));
  };
  const unknownIds = ids.filter((id) => !knownIds.has(id));
  if (isCurrent()) await runWithConcurrency(unknownIds, lookUp, undefined, concurrency);
  if (!isCurrent()) return { ...result, canceled: true };

  for (const id of ids) {
    const answer = answers.get(id);
    if (answer?.status === 'not_found') {
      result.removedConversationIds.push(id);
    } else if (answer?.status === 'retry') {
      result.unresolved = true;
    } else {
      if (answer) result.authorizedConversations.push(answer.conversation);
      result.sendableRecords.push(...records.filter(({ conversationId }) => conversationId === id));
    }
  }
  return result;
}
