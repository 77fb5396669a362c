import { useUserStore } from '../../foundation/account/userStore';
import { useAppSettingsStore } from '../../foundation/appSettings/appSettingsStore';
import { isWebBuild } from '../../foundation/device/runtime';
import { useLocale } from '../../i18n/localeStore';
import { SettingsSection } from '../blocks/SettingsSection';
import { ProfileSection } from './ProfileSection';
import { SettingSwitch } from './SettingSwitch';

export function GeneralSettingsPage() {
  const { t } = useLocale();
  const user = useUserStore((state) => state.currentUser);
  return (
    <>
      {user && <ProfileSection user={user} />}
      <SettingsSection title={t('settings.general.chat_behavior')} anchor="chat">
        <SettingSwitch setting="showTimestamps" text="show_timestamps" />
        <SettingSwitch setting="showWordCount" text="show_word_count" />
        <SettingSwitch setting="showGenerationStats" text="show_generation_stats" />
        <SettingSwitch setting="autoScrollToBottom" text="auto_scroll" />
        <SettingSwitch setting="autoCollapseLongReplies" text="auto_collapse" />
        <SettingSwitch setting="artifactsEnabled" text="artifacts" />
        {!isWebBuild() && <SettingSwitch setting="enableSpellCheck" text="spell_check" />}
      </SettingsSection>
      {!isWebBuild() && <NotificationsSection />}
      {launchAtLoginAvailable() && (
        <SettingsSection title={t('settings.general.startup')} anchor="startup">
          <SettingSwitch setting="launchAtLogin" text="launch_at_login" />
        </SettingsSection>
      )}
    </>
  );
}

function NotificationsSection() {
  const { t } = useLocale();
  const isEnabled = useAppSettingsStore((state) => state.notificationsEnabled);
  return (
    <SettingsSection title={t('settings.general.notifications')} anchor="notifications">
      <SettingSwitch setting="notificationsEnabled" text="enable_notifications" />
      <div inert={!isEnabled}>
        <SettingSwitch setting="notificationSound" text="notification_sound" />
      </div>
    </SettingsSection>
  );
}

function launchAtLoginAvailable(): boolean {
  return ['darwin', 'win32'].includes(window.desktopBridge?.getPlatform() ?? '');
}
