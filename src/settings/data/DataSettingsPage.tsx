import { isWebBuild } from '../../foundation/device/runtime';
import { useLocale } from '../../i18n/localeStore';
import { AppIcon } from '../../kit/icons/AppIcon';
import { SettingsSection } from '../blocks/SettingsSection';
import { SettingSwitch } from '../pages/SettingSwitch';
import type { SettingsPageProps } from '../settingsPageProps';
import { DataExportSection } from './DataExportSection';
import { SharedLinksEntrySection } from './SharedLinksEntrySection';

/** Controls which data leaves this device. */
export function DataSettingsPage({ onOpenSubview }: SettingsPageProps) {
  const { t } = useLocale();
  const keysNote = (
    <>
      <AppIcon name="lock" size={13} />
      {t('settings.general.api_keys_local_note')}
    </>
  );
  return (
    <>
      <SettingsSection
        title={t('settings.general.sync_title')}
        description={t('settings.general.sync_desc')}
        anchor="sync"
        note={!isWebBuild() && keysNote}
      >
        <SettingSwitch setting="cloudSyncEnabled" text="sync_chats" />
        <SettingSwitch setting="settingsSyncEnabled" text="sync_settings" />
      </SettingsSection>
      <SettingsSection
        title={t('settings.general.privacy_title')}
        description={t('settings.general.privacy_desc')}
        anchor="diagnostics"
        note={t('settings.general.privacy_note')}
      >
        <SettingSwitch setting="anonymousErrorReporting" text="error_reporting" />
        <SettingSwitch setting="anonymousAnalytics" text="analytics" />
      </SettingsSection>
      <SharedLinksEntrySection onOpen={() => onOpenSubview('shared-links')} />
      <DataExportSection />
    </>
  );
}
