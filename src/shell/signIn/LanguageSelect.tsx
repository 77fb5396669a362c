/*
 * Offers the available languages in a menu below a chip and sets the chosen one, with the open
 * state kept in this component.
 */
import { useState } from 'react';
import { setLocale, useLocale } from '../../i18n/localeStore';
import { getLocaleInfo } from '../../i18n/locales';
import { offeredLocales } from '../../i18n/offeredLocales';
import { AppIcon } from '../kit/AppIcon';
import { PopoverMenu } from '../kit/PopoverMenu';
import { PopoverMenuItem } from '../kit/PopoverMenuItem';

/** Nothing while there is only one language to choose. */
export function LanguageSelect() {
  const { locale } = useLocale();
  // The button itself is the state: null means closed, and an element means open and is where the
  // menu is anchored. A second click therefore closes the menu.
  const [anchor, setAnchor] = useState<HTMLButtonElement | null>(null);
  const locales = offeredLocales();
  // Comes after the hooks, which must run in every render.
  if (locales.length < 2) return null;
  const current = getLocaleInfo(locale)?.nativeName ?? locale;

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
        <PopoverMenu anchorEl={anchor} align="end" onClose={() => setAnchor(null)}>
          {locales.map(({ code, nativeName }) => (
            <PopoverMenuItem
              key={code}
              label={nativeName}
              checked={code === locale}
              onClick={() => {
                // Closes the menu even if the user picks the language that is already set.
                setAnchor(null);
                setLocale(code);
              }}
            />
          ))}
        </PopoverMenu>
      )}
    </>
  );
}
