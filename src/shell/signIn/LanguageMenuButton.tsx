/*
 * Shows the current language as a chip that opens a menu of languages, with the anchor from
 * `useMenuButton` deciding whether the menu is rendered and where.
 */
import { getLocaleInfo } from '../../../common/locales';
import { useLocale } from '../../i18n/localeStore';
import { AppIcon } from '../../kit/icons/AppIcon';
import { PopoverMenu } from '../../kit/menus/PopoverMenu';
import { useMenuButton } from '../../kit/menus/useMenuButton';
import { LanguageMenuItems } from '../LanguageMenuItems';

export function LanguageMenuButton() {
  const { t, locale } = useLocale();
  const { anchor, close, menuButton } = useMenuButton();
  // Falls back to the bare locale code if no information is found, so the chip always has a text.
  const current = getLocaleInfo(locale)?.nativeName ?? locale;

  return (
    <>
      <button
        type="button"
        className="qv-chip"
        aria-label={`${t('settings.general.language')}: ${current}`}
        {...menuButton}
      >
        <AppIcon name="language" size={15} />
        {current}
        <AppIcon name="chevronDown" size={13} />
      </button>
      {anchor && (
        <PopoverMenu anchorEl={anchor} align="end" onClose={close}>
          <LanguageMenuItems onClose={close} />
        </PopoverMenu>
      )}
    </>
  );
}
