import { useState } from 'react';
import { detectSystemLocale, getLocaleInfo, SUPPORTED_LOCALES } from '../../../common/locales';
import { readDeviceStorage } from '../../foundation/device/deviceStorage';
import { chooseLocale, LOCALE_AUTO_STORAGE_KEY } from '../../i18n/chooseLocale';
import { useLocale } from '../../i18n/localeStore';
import { Select } from '../../kit/menus/Select';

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
    chooseLocale(isSystem ? systemLocale : value, isSystem);
  }

  return (
    <Select
      ariaLabel={t('settings.general.language_title')}
      icon="globe"
      menuWidth={210}
      options={options}
      value={followsSystem ? SYSTEM : locale}
      onChange={choose}
    />
  );
}
