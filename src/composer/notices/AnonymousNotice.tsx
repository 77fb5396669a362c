import { useLocale } from '../../i18n/localeStore';
import { AppIcon } from '../../kit/icons/AppIcon';
import './AnonymousNotice.css';

export function AnonymousNotice() {
  const { t } = useLocale();
  return (
    <div role="note" className="qv-notice qv-notice--anonymous qv-anonymous-notice">
      <AppIcon name="hatGlasses" size={16} />
      {t('chat.anonymous.notice')}
    </div>
  );
}
