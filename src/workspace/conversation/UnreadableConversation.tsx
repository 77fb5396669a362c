import { useChatStore } from '../../chat/chatStore';
import { useLocale } from '../../i18n/localeStore';
import { Button } from '../../kit/Button';
import { EmptyState } from '../../kit/lists/EmptyState';
import './UnreadableConversation.css';

/**
 * Replaces messages that couldn't be read. Also replaces the message field, because new messages might get lost, too.
 */
export function UnreadableConversation({ conversationId }: { conversationId: string }) {
  const { t } = useLocale();
  return (
    <div role="alert" className="qv-unreadable-conversation">
      <EmptyState icon="warning" title={t('messages.error.title')}>
        <Button onClick={() => useChatStore.getState().selectConversation(conversationId)}>{t('common.retry')}</Button>
      </EmptyState>
    </div>
  );
}
