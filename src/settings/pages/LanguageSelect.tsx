import { useState } from 'react';
import { readDeviceStorage, writeDeviceStorage } from '../../foundation/deviceStorage';
import { setLocale, useLocale } from '../../i18n/localeStore';
import { detectSystemLocale, getLocaleInfo, SUPPORTED_LOCALES } from '../../i18n/locales';
import { SettingsSelect } from '../blocks/SettingsSelect';

/** "true" while the user wants the language of the system. */
const LOCALE_AUTO_STORAGE_KEY = 'quorvanel-locale-auto';

const SYSTEM = 'system';

export function LanguageSelect() {
  const { t, locale } = useLocale();
  const [followsSystem, setFollowsSystem] = useState(() => readDeviceStorage(LOCALE_AUTO_STORAGE_KEY) === 'true');
  const systemLocale = detectSystemLocale();
  const options = [
    {
      value: SYSTEM,
      label: t('settings.general.language_system_default'),
      description: getLocaleInfo(systemLocale)?.nativeName,
      isApart: true,
    },
    ...SUPPORTED_LOCALES.map(({ code, nativeName }) => ({ value: code, label: nativeName })),
  ];

  function choose(value: string) {
    const isSystem = value === SYSTEM;
    setFollowsSystem(isSystem);
    writeDeviceStorage(LOCALE_AUTO_STORAGE_KEY, String(isSystem));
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
