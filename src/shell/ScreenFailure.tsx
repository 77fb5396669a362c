import { useLocale } from '../i18n/localeStore';
import { Button } from '../kit/Button';
import { EmptyState } from '../kit/lists/EmptyState';

/** Shown in place of content that can't be rendered. */
export function ScreenFailure({ onRetry }: { onRetry: () => void }) {
  const { t } = useLocale();
  return (
    <EmptyState icon="warning" title={t('auth.email.error_generic')}>
      <Button onClick={onRetry}>{t('chat.retry')}</Button>
    </EmptyState>
  );
}
