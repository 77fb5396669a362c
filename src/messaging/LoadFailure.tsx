import { useLocale } from '../i18n/localeStore';
import { AppIcon } from '../kit/AppIcon';
import { Button } from '../kit/Button';
import './LoadFailure.css';

/** Stands where something should have been loaded. */
export function LoadFailure({ text, onRetry }: { text: string; onRetry: () => void }) {
  const { t } = useLocale();
  return (
    <p role="alert" className="qv-load-failure">
      <AppIcon name="error" size={14} />
      {text}
      <Button size="small" onClick={onRetry}>
        {t('messages.retry')}
      </Button>
    </p>
  );
}
