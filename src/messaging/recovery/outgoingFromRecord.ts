import type { ImOutboxCommand } from '../durable/imOutboxCommand';
import type { ImOutgoingItem } from '../imState';
import type { ImActor } from '../wire/actors';

/** Returns a message that a restart has interrupted, as the window shows it. The previews of its images are lost. */
export function outgoingFromRecord(record: ImOutboxCommand, viewer: ImActor): ImOutgoingItem {
  const { localId, clientMessageId, idempotencyKey, conversationId, membershipRevision } = record;
  const { content, replyToMessageId, replyTo, createdAt, blockedReason } = record;
  return {
    kind: 'outgoing',
    localId,
    clientMessageId,
    idempotencyKey,
    conversationId,
    membershipRevision,
    sender: viewer,
    content,
    replyToMessageId,
    replyTo,
    localMedia: [],
    createdAt,
    ...(blockedReason
      ? { status: 'membership-stale', errorCode: 'REVISION_CONFLICT' }
      : { status: 'failed', errorCode: 'SEND_INTERRUPTED' }),
  };
}
