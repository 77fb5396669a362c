import { useLocale } from '../../i18n/localeStore';
import { TypingDots } from '../../kit/TypingDots';
import './ReplyWaitingIndicator.css';

/** Shown in place of a reply until its first words arrive. */
export function ReplyWaitingIndicator() {
  const { t } = useLocale();
  return (
    <div className="reply-waiting-indicator">
      <TypingDots motion="pulse" size={3} gap={4} ariaLabel={t('chat.activity.waiting')} />
    </div>
  );
}
