import { useEffect, useRef, useState } from 'react';
import { openExternalLink } from '../../foundation/runtime';
import { helpCenterUrl } from '../../foundation/siteLinks';
import { useLocale } from '../../i18n/localeStore';
import { PopoverMenu } from '../kit/PopoverMenu';
import { PopoverMenuDivider } from '../kit/PopoverMenuDivider';
import { PopoverMenuItem } from '../kit/PopoverMenuItem';
import { LanguageMenuItems } from '../LanguageMenuItems';

const MIN_WIDTH = 160;
const FLYOUT_CLOSE_DELAY_MS = 140;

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
      <LanguageItem onClose={onClose} />
      <PopoverMenuItem
        icon="helpCircle"
        label={t('profile.menu.help')}
        onClick={closeAnd(() => openExternalLink(helpCenterUrl(locale)))}
      />
      <PopoverMenuDivider />
      <PopoverMenuItem icon="signOut" label={t('profile.menu.sign_out')} onClick={closeAnd(onSignOut)} />
    </PopoverMenu>
  );
}

function LanguageItem({ onClose }: { onClose: () => void }) {
  const { t } = useLocale();
  const item = useRef<HTMLDivElement>(null);
  const [isOpen, setIsOpen] = useState(false);
  const closeTimer = useRef<number | undefined>(undefined);
  useEffect(() => () => window.clearTimeout(closeTimer.current), []);

  const keepOpen = () => {
    window.clearTimeout(closeTimer.current);
    setIsOpen(true);
  };
  const closeSoon = () => {
    window.clearTimeout(closeTimer.current);
    closeTimer.current = window.setTimeout(() => setIsOpen(false), FLYOUT_CLOSE_DELAY_MS);
  };

  return (
    <>
      <PopoverMenuItem
        ref={item}
        icon="language"
        label={t('settings.general.language')}
        hasSubmenu
        ariaExpanded={isOpen}
        onMouseEnter={keepOpen}
        onMouseLeave={closeSoon}
        onClick={() => setIsOpen(!isOpen)}
      />
      {isOpen && (
        <PopoverMenu anchorEl={item.current} placement="beside" onClose={() => setIsOpen(false)}>
          {/* biome-ignore lint/a11y/noStaticElementInteractions: leaving the list with the pointer closes it; Escape does the same */}
          <div onMouseEnter={keepOpen} onMouseLeave={closeSoon}>
            <LanguageMenuItems onClose={onClose} />
          </div>
        </PopoverMenu>
      )}
    </>
  );
}
