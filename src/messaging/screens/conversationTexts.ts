import { t } from '../../i18n/translate';
import type { ImOutgoingItem } from '../imState';
import { useImStore } from '../imStore';
import type { ImConversation } from '../wire/conversations';
import { compareImSequences } from '../wire/imSequences';
import type { ImMessage } from '../wire/messages';

export function conversationTitle(conversation: ImConversation): string {
  if (conversation.kind === 'direct') return conversation.peer.display_name;
  return conversation.kind === 'group' ? conversation.group.title : t('messages.saved.title');
}

/** The last message as the list shows it, with its writer where that isn't clear. */
export function lastMessageText(conversation: ImConversation, outgoing: ImOutgoingItem | null): string {
  const last = conversation.last_message;
  const text = outgoing?.content.fallback_text ?? last?.fallback_text;
  if (text === undefined) return t('messages.inbox.no_messages');
  const isOwn = outgoing !== null || last?.sender.is_you;
  const groupWriter = conversation.kind === 'group' && last?.sender.display_name.split(' ')[0];
  const writer = isOwn ? t('messages.group.you') : groupWriter;
  return writer && conversation.kind !== 'saved' ? `${writer}: ${text}` : text;
}

/** Why looking somebody up by handle has just failed: an answer that never came says nothing about the handle. */
export function notFoundText(): string {
  const isUnknown = useImStore.getState().syncFailure?.code === 'NOT_FOUND';
  return isUnknown ? t('messages.direct.not_found') : t('messages.error.generic');
}

/** How far one of the user's own messages has come. Groups keep no receipts. */
export function deliveryState(
  conversation: ImConversation,
  { timeline_seq: sequence }: Pick<ImMessage, 'timeline_seq'>,
): 'sent' | 'delivered' | 'read' {
  if (conversation.kind !== 'direct') return 'sent';
  const { peer_last_delivered_timeline_seq: delivered, peer_last_read_timeline_seq: read } = conversation.receipt;
  if (compareImSequences(read, sequence) >= 0) return 'read';
  return compareImSequences(delivered, sequence) >= 0 ? 'delivered' : 'sent';
}
