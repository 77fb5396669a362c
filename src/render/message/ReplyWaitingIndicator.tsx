import { useLocale } from '../../i18n/localeStore';
import { TypingDots } from '../../kit/TypingDots';
import './ReplyWaitingIndicator.css';

/** Stands where the first words of a reply will appear. */
export function ReplyWaitingIndicator() {
  const { t } = useLocale();
  return (
    <div className="reply-waiting-indicator">
      <TypingDots motion="pulse" size={3} gap={4} ariaLabel={t('chat.activity.waiting')} />
    </div>
  );
}
