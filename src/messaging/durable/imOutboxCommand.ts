import { fieldsOf, isJsonObject } from '../../../common/jsonObject';
import { type ImContent, parseImContent } from '../wire/imContent';
import { isImSequence } from '../wire/imSequences';

export interface ImReplyPreview {
  message_id: string;
  sender_id: string;
  sender_name: string;
  fallback_text: string;
  created_at: string;
  unavailable: boolean;
}

/** An unsent message, stored until the cloud has it. */
export interface ImOutboxCommand {
  /** `scope` and `localId`, separated by "|". */
  id: string;
  scope: string;
  localId: string;
  /** The server's copy of the message has it, too. */
  clientMessageId: string;
  idempotencyKey: string;
  conversationId: string;
  content: ImContent;
  replyToMessageId: string | null;
  replyTo: ImReplyPreview | null;
  /** Only for Groups: the revision of the member list that the sender has seen. */
  membershipRevision: string | null;
  /** Set if the Group's members have changed since: the user decides whether to send the message. */
  blockedReason: 'membership_revision' | null;
  createdAt: string;
}

const IDENTITY_FIELDS = ['id', 'scope', 'localId', 'clientMessageId', 'idempotencyKey', 'conversationId', 'createdAt'];

/** Returns null for a record that can't be sent. */
export function parseImOutboxCommand(value: unknown): ImOutboxCommand | null {
  if (!isJsonObject(value)) return null;
  if (IDENTITY_FIELDS.some((name) => typeof value[name] !== 'string' || value[name] === '')) return null;
  const { replyToMessageId = null, membershipRevision = null, blockedReason = null } = value;
  if (replyToMessageId !== null && typeof replyToMessageId !== 'string') return null;
  if (membershipRevision !== null && !(typeof membershipRevision === 'string' && isImSequence(membershipRevision))) {
    return null;
  }
  if (blockedReason !== null && (blockedReason !== 'membership_revision' || membershipRevision === null)) return null;
  try {
    parseImContent(value.content, 'outbox.content');
  } catch {
    return null; // Stored by a version with other rules; the cloud would refuse it.
  }
  const { id, scope, localId, clientMessageId, idempotencyKey, conversationId, content, createdAt } =
    value as unknown as ImOutboxCommand;
  return {
    id,
    scope,
    localId,
    clientMessageId,
    idempotencyKey,
    conversationId,
    content,
    replyToMessageId,
    replyTo: parseImReplyPreview(value.replyTo),
    membershipRevision,
    blockedReason,
    createdAt,
  };
}

export function parseImReplyPreview(value: unknown): ImReplyPreview | null {
  const { message_id, sender_id, sender_name, fallback_text, created_at, unavailable } = fieldsOf(value);
  const texts = [message_id, sender_id, sender_name, fallback_text, created_at];
  if (texts.some((text) => typeof text !== 'string') || typeof unavailable !== 'boolean') return null;
  return { message_id, sender_id, sender_name, fallback_text, created_at, unavailable } as ImReplyPreview;
}

type FreshIdentity = Pick<ImOutboxCommand, 'localId' | 'clientMessageId' | 'idempotencyKey' | 'createdAt'> & {
  membershipRevision: string;
};

/** Returns the message with a new identity, for the Group as it is now. */
export function rebuildBlockedOutboxCommand(blocked: ImOutboxCommand, fresh: FreshIdentity): ImOutboxCommand {
  if (blocked.blockedReason !== 'membership_revision' || blocked.membershipRevision === null) {
    throw new Error('Only a membership-blocked Group command can be rebuilt.');
  }
  for (const field of ['localId', 'clientMessageId', 'idempotencyKey'] as const) {
    if (!fresh[field] || fresh[field] === blocked[field]) throw new Error(`Rebuilt outbox ${field} must be new.`);
  }
  if (fresh.membershipRevision === blocked.membershipRevision) {
    throw new Error('Rebuilt outbox membership revision must be refreshed explicitly.');
  }
  if (!fresh.createdAt) throw new Error('Rebuilt outbox creation time is required.');
  return { ...blocked, ...fresh, id: `${blocked.scope}|${fresh.localId}`, blockedReason: null };
}
