import { useChatStore } from '../../chat/chatStore';
import { useLocale } from '../../i18n/localeStore';
import { Button } from '../../kit/Button';
import { EmptyState } from '../../kit/lists/EmptyState';
import './UnreadableConversation.css';

/** Stands in place of messages that could not be read, and of the message field: what was said there may still be lost. */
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
