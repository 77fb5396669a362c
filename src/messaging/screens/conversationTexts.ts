import { markdownPreview } from '../../foundation/text/markdownPlainText';
import { t } from '../../i18n/translate';
import type { ImOutgoingItem } from '../imState';
import { useImStore } from '../imStore';
import { nameOf, titleOf } from '../nameOf';
import type { ImConversation } from '../wire/conversations';
import { compareImSequences } from '../wire/imSequences';
import type { ImMessage } from '../wire/messages';

export function conversationTitle(conversation: ImConversation): string {
  if (conversation.kind === 'direct') return nameOf(conversation.peer);
  return conversation.kind === 'group' ? titleOf(conversation.group) : t('messages.saved.title');
}

/** Returns the last message as shown in the list, with its author if that isn't clear. */
export function lastMessageText(conversation: ImConversation, outgoing: ImOutgoingItem | null): string {
  const last = conversation.last_message;
  const text = outgoing?.content.fallback_text ?? (last && oneLine(last.fallback_text, last.sender.kind === 'agent'));
  if (text === undefined) return t('messages.inbox.no_messages');
  const isOwn = outgoing !== null || last?.sender.is_you;
  const groupWriter = conversation.kind === 'group' && last && nameOf(last.sender).split(' ')[0];
  const writer = isOwn ? t('messages.group.you') : groupWriter;
  return writer && conversation.kind !== 'saved' ? `${writer}: ${text}` : text;
}

/** Returns a message for a place with a single line. Agents write Markdown, whose marks are removed. */
export const oneLine = (text: string, isByAgent: boolean) => (isByAgent ? markdownPreview(text) : text);

export function isAgent(actorId: string | null): boolean {
  const conversations = Object.values(useImStore.getState().conversations);
  return conversations.some((it) => it.kind === 'direct' && it.peer.kind === 'agent' && it.peer.id === actorId);
}

/** Returns why looking up a handle has just failed. Without a response from the cloud, the handle may still exist. */
export function notFoundText(): string {
  const isUnknown = useImStore.getState().syncFailure?.code === 'NOT_FOUND';
  return isUnknown ? t('messages.direct.not_found') : t('messages.error.generic');
}

/** Returns the delivery state of one of the user's own messages. Groups have no receipts. */
export function deliveryState(
  conversation: ImConversation,
  { timeline_seq: sequence }: Pick<ImMessage, 'timeline_seq'>,
): 'sent' | 'delivered' | 'read' {
  if (conversation.kind !== 'direct') return 'sent';
  const { peer_last_delivered_timeline_seq: delivered, peer_last_read_timeline_seq: read } = conversation.receipt;
  if (compareImSequences(read, sequence) >= 0) return 'read';
  return compareImSequences(delivered, sequence) >= 0 ? 'delivered' : 'sent';
}
