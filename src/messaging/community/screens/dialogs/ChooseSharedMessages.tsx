/*
 * Lets the user pick messages of the open chat to go with a new discussion. The caller owns the
 * selection as a list of message ids, and this component reports changes through `onChange`. The
 * messages themselves are read from the chat store, both for the list and later in `sharedChatOf`,
 * which turns the ids into the content to send. So ids alone are held while the user is choosing.
 */
import { useChatStore } from '../../../../chat/chatStore';
import { markdownPreview } from '../../../../foundation/text/markdownPlainText';
import { useLocale } from '../../../../i18n/localeStore';
import { Button } from '../../../../kit/Button';
import { AppIcon } from '../../../../kit/icons/AppIcon';
import { TooltipIconButton } from '../../../../kit/tooltips/TooltipIconButton';
import {
  canBeShared,
  MOST_SHARED_MESSAGES,
  type SharedChat,
  textToShare,
  toSharedChat,
} from '../discussion/sharedChat';
import './choice.css';
import '../discussion/SharedChatCard.css';

interface ChooseSharedMessagesProps {
  /** The ids of the chosen messages, or null while no chat is attached. */
  chosen: readonly string[] | null;
  /**
   * Gets a new list each time. An empty list means that the chat is attached with nothing ticked
   * yet, while null detaches it and drops the selection.
   */
  onChange: (chosen: readonly string[] | null) => void;
}

/** Attaches messages of the chat that is open in the workspace. Only the chosen ones are shared. */
export function ChooseSharedMessages({ chosen, onChange }: ChooseSharedMessagesProps) {
  const { t } = useLocale();
  const conversation = useChatStore(openConversation);
  // Gives null when no chat is open or its messages aren't in the store, and otherwise the store's
  // own array. Filtering waits until after the selector, because a filter inside it would return a
  // new array at each check.
  const messages = useChatStore(({ messagesMap }) => (conversation && messagesMap[conversation.id]) || null);
  const shareable = messages?.filter(canBeShared) ?? [];
  // With nothing to share, even the attach button is left out.
  if (!conversation || shareable.length === 0) return null;
  if (!chosen) {
    return (
      <Button variant="quiet" size="small" icon="chats" className="qv-publish-attach" onClick={() => onChange([])}>
        {t('community.publish.artifact')}
      </Button>
    );
  }
  // At the limit the unticked boxes are disabled and the ticked ones stay usable, so a message can
  // be swapped by unticking one first.
  const isFull = chosen.length >= MOST_SHARED_MESSAGES;
  return (
    <>
      <div className="qv-post-artifact">
        <AppIcon name="chats" size={15} />
        <b className="qv-truncate" dir="auto">
          {conversation.title || t('community.publish.current_conversation')}
        </b>
        {t('community.publish.selected_count', { count: chosen.length })}
        <TooltipIconButton
          label={t('community.publish.no_artifact')}
          icon="close"
          iconSize={14}
          className="qv-icon-button qv-icon-button--small"
          onClick={() => onChange(null)}
        />
      </div>
      <fieldset className="qv-publish-messages" aria-label={t('community.publish.choose_messages')}>
        {shareable.map((message) => {
          // Newly ticked ids go to the end, so `chosen` is in the order of clicking, not of the
          // chat.
          const isChosen = chosen.includes(message.id);
          return (
            <label key={message.id} className="qv-im-choice">
              <input
                type="checkbox"
                className="qv-checkbox"
                checked={isChosen}
                disabled={isFull && !isChosen}
                onChange={() => onChange(isChosen ? chosen.filter((id) => id !== message.id) : [...chosen, message.id])}
              />
              <b>{message.role === 'user' ? t('community.artifact.you') : t('community.artifact.assistant')}</b>
              <span className="qv-truncate" dir="auto">
                {markdownPreview(textToShare(message))}
              </span>
            </label>
          );
        })}
      </fieldset>
      <p className="qv-field-hint">
        {isFull
          ? t('community.publish.message_limit', { count: MOST_SHARED_MESSAGES })
          : t('community.publish.selected_only')}
      </p>
    </>
  );
}

/** Returns the chosen messages of the open chat. */
export function sharedChatOf(chosen: readonly string[] | null): SharedChat | undefined {
  // Reads the store directly, as this runs in a submit handler where hooks can't be used. It takes
  // the chat as it is at that moment, not as it was when the boxes were ticked.
  const chat = useChatStore.getState();
  const conversation = openConversation(chat);
  // Undefined means no attachment. An empty selection isn't caught here and goes on to
  // `toSharedChat`.
  if (!conversation || !chosen) return undefined;
  return toSharedChat(conversation.title, chat.messagesMap[conversation.id] ?? [], chosen);
}

/** Anonymous chats can't be shared. */
const openConversation = ({ conversations, selectedConversationId }: ReturnType<typeof useChatStore.getState>) =>
  conversations.find(({ id, ephemeral }) => id === selectedConversationId && !ephemeral);
