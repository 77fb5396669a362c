import { useLocale } from '../../i18n/localeStore';
import { Button } from '../../kit/Button';
import { SettingsRow } from '../blocks/SettingsRow';
import { SettingsSection } from '../blocks/SettingsSection';

export function SharedLinksEntrySection({ onOpen }: { onOpen: () => void }) {
  const { t } = useLocale();
  return (
    <SettingsSection title={t('settings.data.shared_links')} anchor="shared-links">
      <SettingsRow label={t('settings.data.shared_links_row')} description={t('settings.data.shared_links_desc')}>
        <Button onClick={onOpen}>{t('settings.data.shared_links_manage')}</Button>
      </SettingsRow>
    </SettingsSection>
  );
}
