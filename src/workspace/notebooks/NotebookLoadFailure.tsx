import { useLocale } from '../../i18n/localeStore';
import { Button } from '../../kit/Button';
import { EmptyState } from '../../kit/EmptyState';

/** Stands where something of the notebooks could not be loaded. */
export function NotebookLoadFailure({ onRetry }: { onRetry: () => void }) {
  const { t } = useLocale();
  return (
    <EmptyState icon="warning" title={t('common.action_failed')}>
      <Button icon="refresh" onClick={onRetry}>
        {t('chat.retry')}
      </Button>
    </EmptyState>
  );
}
