import { useState } from 'react';
import { useUserStore } from '../../foundation/account/userStore';
import { isWebBuild, openExternalLink } from '../../foundation/device/runtime';
import { PLATFORM_DOWNLOAD_LINKS } from '../../foundation/siteLinks';
import { useLocale } from '../../i18n/localeStore';
import { ConfirmDialog } from '../../kit/dialogs/ConfirmDialog';
import { UserAvatar } from '../../kit/icons/UserAvatar';
import { useMenuButton } from '../../kit/menus/useMenuButton';
import { TooltipIconButton } from '../../kit/tooltips/TooltipIconButton';
import { useUnsavedChangesStore } from '../../mirror/unsavedChanges';
import { ProfileMenu } from './ProfileMenu';
import './ProfileButton.css';

/** Shows who is signed in, and opens the account's menu. */
export function ProfileButton({ onOpenSettings }: { onOpenSettings?: () => void }) {
  const { t } = useLocale();
  const name = useUserStore((state) => state.currentUser?.name);
  const avatarUrl = useUserStore((state) => state.currentUser?.avatarUrl);
  const hasUnsavedChanges = useUnsavedChangesStore((state) => state.hasUnsavedChanges);
  const { anchor, close, menuButton } = useMenuButton();
  const [signOut, setSignOut] = useState<'asked' | 'running' | null>(null);

  return (
    <>
      <div className="qv-profile-row">
        <button type="button" className="qv-profile-button" {...menuButton}>
          <UserAvatar name={name} avatarUrl={avatarUrl} size={26} />
          <span className="qv-truncate">{name || 'User'}</span>
        </button>
        {isWebBuild() && (
          <TooltipIconButton
            label={t('welcome.download.desktop_tooltip')}
            icon="download"
            onClick={() => openExternalLink(PLATFORM_DOWNLOAD_LINKS.generic)}
          />
        )}
      </div>
      {anchor && (
        <ProfileMenu
          anchorEl={anchor}
          onClose={close}
          onOpenSettings={onOpenSettings}
          onSignOut={() => setSignOut('asked')}
        />
      )}
      <ConfirmDialog
        isOpen={signOut !== null}
        title={t('profile.logout.title')}
        message={t(hasUnsavedChanges ? 'profile.logout.unsaved' : 'profile.logout.message')}
        confirmLabel={signOut === 'running' ? '...' : t('profile.logout.confirm')}
        cancelLabel={t('profile.logout.cancel')}
        busy={signOut === 'running'}
        onCancel={() => setSignOut(null)}
        onConfirm={async () => {
          setSignOut('running');
          await useUserStore
            .getState()
            .logout()
            .catch(() => {});
          setSignOut(null);
        }}
      />
    </>
  );
}
