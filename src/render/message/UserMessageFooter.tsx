import { useLocale } from '../../i18n/localeStore';
import { ActionButton } from './ActionButton';
import './UserMessageFooter.css';

export interface UserMessageFooterProps {
  createdAt: string | null;
  copied: boolean;
  onCopy: () => void;
}

/** When the user sent a message, and a button to copy it. */
export function UserMessageFooter({ createdAt, copied, onCopy }: UserMessageFooterProps) {
  const { t, locale } = useLocale();
  return (
    <div className="qv-user-message-footer">
      {createdAt && (
        <time dateTime={createdAt}>
          {new Date(createdAt).toLocaleTimeString(locale, { hour: 'numeric', minute: '2-digit' })}
        </time>
      )}
      <ActionButton
        label={copied ? t('chat.action.copied') : t('chat.action.copy')}
        icon={copied ? 'check' : 'copy'}
        onClick={onCopy}
      />
    </div>
  );
}
