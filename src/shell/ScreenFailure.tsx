import { useLocale } from '../i18n/localeStore';
import { Button } from '../kit/Button';
import { EmptyState } from '../kit/lists/EmptyState';

/** Stands in place of what can't be drawn. */
export function ScreenFailure({ onRetry }: { onRetry: () => void }) {
  const { t } = useLocale();
  return (
    <EmptyState icon="warning" title={t('auth.email.error_generic')}>
      <Button onClick={onRetry}>{t('chat.retry')}</Button>
    </EmptyState>
  );
}
