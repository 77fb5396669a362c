import { isWebBuild, openExternalLink } from '../../foundation/device/runtime';
import { helpCenterUrl, PLATFORM_DOWNLOAD_LINKS } from '../../foundation/siteLinks';
import { useLocale } from '../../i18n/localeStore';
import { PopoverMenu } from '../../kit/menus/PopoverMenu';
import { PopoverMenuDivider } from '../../kit/menus/PopoverMenuDivider';
import { PopoverMenuItem } from '../../kit/menus/PopoverMenuItem';
import { SubmenuItem } from '../../kit/menus/SubmenuItem';
import { LanguageMenuItems } from '../LanguageMenuItems';

const MIN_WIDTH = 160;

interface ProfileMenuProps {
  anchorEl: HTMLElement;
  onClose: () => void;
  onOpenSettings?: () => void;
  onSignOut: () => void;
}

/** The account's menu, as wide as the button that opens it. */
export function ProfileMenu({ anchorEl, onClose, onOpenSettings, onSignOut }: ProfileMenuProps) {
  const { t, locale } = useLocale();
  const closeAnd = (action: () => void) => () => {
    onClose();
    action();
  };
  return (
    <PopoverMenu
      anchorEl={anchorEl}
      placement="top"
      minWidth={Math.max(MIN_WIDTH, anchorEl.offsetWidth)}
      onClose={onClose}
    >
      {onOpenSettings && (
        <PopoverMenuItem icon="settings" label={t('profile.menu.settings')} onClick={closeAnd(onOpenSettings)} />
      )}
      <SubmenuItem icon="language" label={t('settings.general.language')}>
        <LanguageMenuItems onClose={onClose} />
      </SubmenuItem>
      <PopoverMenuItem
        icon="helpCircle"
        label={t('profile.menu.help')}
        onClick={closeAnd(() => openExternalLink(helpCenterUrl(locale)))}
      />
      {isWebBuild() && (
        <PopoverMenuItem
          icon="download"
          label={t('profile.menu.download')}
          onClick={closeAnd(() => openExternalLink(PLATFORM_DOWNLOAD_LINKS.generic))}
        />
      )}
      <PopoverMenuDivider />
      <PopoverMenuItem icon="signOut" label={t('profile.menu.sign_out')} onClick={closeAnd(onSignOut)} />
    </PopoverMenu>
  );
}
