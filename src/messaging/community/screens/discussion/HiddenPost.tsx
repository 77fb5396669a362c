import { useLocale } from '../../../../i18n/localeStore';
import { AppIcon } from '../../../../kit/icons/AppIcon';

/** Shown in place of a post by a blocked user. */
export function HiddenPost() {
  const { t } = useLocale();
  return (
    <p className="qv-hidden-reply">
      <AppIcon name="eyeOff" size={14} />
      {t('community.blocked.hidden')}
    </p>
  );
}
