import { useState } from 'react';
import { useLocale } from '../../i18n/localeStore';
import { getLocaleInfo } from '../../i18n/locales';
import { AppIcon } from '../kit/AppIcon';
import { PopoverMenu } from '../kit/PopoverMenu';
import { LanguageMenuItems } from '../LanguageMenuItems';

export function LanguageMenuButton() {
  const { locale } = useLocale();
  const [anchor, setAnchor] = useState<HTMLButtonElement | null>(null);
  const current = getLocaleInfo(locale)?.nativeName ?? locale;
  const close = () => setAnchor(null);

  return (
    <>
      <button
        type="button"
        className="qv-chip"
        aria-label={`Language: ${current}`}
        aria-haspopup="menu"
        aria-expanded={anchor !== null}
        onClick={(event) => setAnchor(anchor ? null : event.currentTarget)}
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
