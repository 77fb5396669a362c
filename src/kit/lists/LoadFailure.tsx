import { useLocale } from '../../i18n/localeStore';
import { Button } from '../Button';
import { AppIcon } from '../icons/AppIcon';
import './LoadFailure.css';

interface LoadFailureProps {
  /** Says what could not be loaded. */
  text?: string;
  onRetry: () => void;
}

/** Shown in place of content that could not be loaded, with a button to try again. */
export function LoadFailure({ text, onRetry }: LoadFailureProps) {
  const { t } = useLocale();
  return (
    <div role="alert" className="qv-load-failure">
      <AppIcon name="error" size={14} />
      <span>{text ?? t('common.action_failed')}</span>
      <Button size="small" onClick={onRetry}>
        {t('common.retry')}
      </Button>
    </div>
  );
}
