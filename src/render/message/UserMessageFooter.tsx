import { useLocale } from '../../i18n/localeStore';
import { ActionTooltipButton } from './actions/ActionTooltipButton';
import { formatTimeOfDay } from './formatTimeOfDay';
import './UserMessageFooter.css';

interface UserMessageFooterProps {
  createdAt: string | null;
  copied: boolean;
  onCopy: () => void;
}

/** Shows when the user sent a message, and a button to copy it. */
export function UserMessageFooter({ createdAt, copied, onCopy }: UserMessageFooterProps) {
  const { t, locale } = useLocale();
  return (
    <div className="qv-user-message-footer" data-markdown-copy="exclude">
      <ActionTooltipButton
        label={copied ? t('chat.action.copied') : t('chat.action.copy')}
        icon={copied ? 'check' : 'copy'}
        // A press would otherwise clear the selection that is to be copied.
        onMouseDown={(event) => event.preventDefault()}
        onClick={onCopy}
      />
      {createdAt && <time dateTime={createdAt}>{formatTimeOfDay(createdAt, locale)}</time>}
    </div>
  );
}
