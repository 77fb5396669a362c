/*
 * Shows the signed-in user's avatar, names and email address, and lets the user edit the two names
 * in place. An edited name goes to the account service first; on success the user store is
 * updated, and on failure an error toast appears and the store keeps the old name. The email
 * address is plain text that can be selected but not edited here.
 */
import { authService } from '../../foundation/account/authService';
import type { UserProfile } from '../../foundation/account/userProfile';
import { useUserStore } from '../../foundation/account/userStore';
import { showToast } from '../../foundation/toastStore';
import { useLocale } from '../../i18n/localeStore';
import { InlineTextEdit } from '../blocks/InlineTextEdit';
import { SettingsRow } from '../blocks/SettingsRow';
import { SettingsSection } from '../blocks/SettingsSection';
import { AvatarButton } from './AvatarButton';

/** The user's profile. Each change is saved in the cloud first, and shown here once that has worked. */
export function ProfileSection({ user }: { user: UserProfile }) {
  const { t } = useLocale();

  // The returned boolean tells the text field whether the name was saved.
  async function saveName(name: string): Promise<boolean> {
    const result = await authService.updateProfile({ display_name: name });
    if (!result.ok) return fail();
    // The name in the response wins over the typed one, because the server may have stored it
    // differently. The typed name is used if the response has none.
    useUserStore.getState().updateProfile({ name: result.data.user.display_name ?? name });
    showToast(t('settings.general.name_updated'));
    return true;
  }

  // Unlike the full name, this one may be empty, and saving it shows no toast.
  async function savePreferredName(name: string): Promise<boolean> {
    const result = await authService.updateProfile({ preferred_name: name });
    if (!result.ok) return fail();
    // The operator ?? matters here: an empty name in the response is a valid value and is kept,
    // whereas || would discard it. If the user clears the field and the response has null, the
    // typed empty string is used.
    useUserStore.getState().updateProfile({ preferredName: result.data.user.preferred_name ?? name });
    return true;
  }

  // The return type is the literal false, so both save functions can report the failure and end in
  // one statement.
  function fail(): false {
    showToast(t('settings.general.name_update_failed'), 'error');
    return false;
  }

  return (
    <SettingsSection title={t('settings.general.profile')} anchor="profile">
      <SettingsRow label={t('settings.general.avatar')}>
        <AvatarButton user={user} />
      </SettingsRow>
      <SettingsRow label={t('settings.general.full_name')}>
        <InlineTextEdit
          ariaLabel={t('settings.general.full_name')}
          placeholder={t('settings.general.full_name')}
          value={user.name}
          onCommit={saveName}
        />
      </SettingsRow>
      <SettingsRow label={t('settings.general.preferred_name')} description={t('settings.general.preferred_name_desc')}>
        <InlineTextEdit
          ariaLabel={t('settings.general.preferred_name')}
          placeholder={t('settings.general.preferred_name_placeholder')}
          value={user.preferredName}
          allowEmpty
          onCommit={savePreferredName}
        />
      </SettingsRow>
      <SettingsRow label={t('settings.general.email')}>
        <span className="settings-row-value selectable">{user.email}</span>
      </SettingsRow>
    </SettingsSection>
  );
}
