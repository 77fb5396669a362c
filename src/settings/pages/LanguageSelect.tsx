import { useState } from 'react';
import { setLocale, useLocale } from '../../i18n/localeStore';
import { detectSystemLocale, getLocaleInfo } from '../../i18n/locales';
import { offeredLocales } from '../../shell/offeredLocales';
import { SettingsSelect } from '../blocks/SettingsSelect';

/** "true" while the user wants the language of the system. */
const LOCALE_AUTO_STORAGE_KEY = 'quorvanel-locale-auto';

const SYSTEM = 'system';

export function LanguageSelect() {
  const { t, locale } = useLocale();
  const [followsSystem, setFollowsSystem] = useState(readFollowsSystem);
  const systemLocale = detectSystemLocale();
  const options = [
    {
      value: SYSTEM,
      label: t('settings.general.language_system_default'),
      description: getLocaleInfo(systemLocale)?.nativeName,
      isApart: true,
    },
    ...offeredLocales().map(({ code, nativeName }) => ({ value: code, label: nativeName })),
  ];

  function choose(value: string) {
    const isSystem = value === SYSTEM;
    setFollowsSystem(isSystem);
    storeFollowsSystem(isSystem);
    setLocale(isSystem ? systemLocale : value);
  }

  return (
    <SettingsSelect
      ariaLabel={t('settings.general.language_title')}
      icon="globe"
      menuWidth={210}
      options={options}
      value={followsSystem ? SYSTEM : locale}
      onChange={choose}
    />
  );
}

function readFollowsSystem(): boolean {
  try {
    return localStorage.getItem(LOCALE_AUTO_STORAGE_KEY) === 'true';
  } catch {
    return false;
  }
}

function storeFollowsSystem(followsSystem: boolean): void {
  try {
    localStorage.setItem(LOCALE_AUTO_STORAGE_KEY, String(followsSystem));
  } catch {
    // The language changes all the same; the menu only forgets why.
  }
}
