import { useLocale } from '../../../i18n/localeStore';
import type { ImWindowItem } from '../../imState';
import { useImStore } from '../../imStore';
import { nameOf } from '../../nameOf';
import { isAgent, oneLine } from '../conversationTexts';
import { jumpInThread } from './jumpInThread';
import './Quote.css';

/** The message that this one replies to. A click jumps to it. */
export function Quote({ item }: { item: ImWindowItem }) {
  const { t } = useLocale();
  const viewerId = useImStore((state) => state.viewer?.id);
  const quoted = item.kind === 'server' ? item.message.reply_to : item.replyTo;
  if (!quoted) return null;
  if (quoted.unavailable) {
    return <p className="qv-im-quote qv-truncate">{t('messages.reply.unavailable')}</p>;
  }
  const { message_id: id, sender_id: senderId, sender_name: name, fallback_text: text } = quoted;
  const conversationId = item.kind === 'server' ? item.message.conversation_id : item.conversationId;
  return (
    <button
      type="button"
      className="qv-im-quote qv-truncate"
      title={t('messages.reply.jump_to')}
      onClick={() => void jumpInThread(conversationId, id)}
    >
      <b dir="auto">{senderId === viewerId ? t('messages.group.you') : nameOf({ display_name: name })}</b>
      &ensp;<bdi>{oneLine(text, isAgent(senderId))}</bdi>
    </button>
  );
}
