import { SUPPORTED_LOCALES } from '../../common/locales';
import { chooseLocale } from '../i18n/chooseLocale';
import { useLocale } from '../i18n/localeStore';
import { PopoverMenuItem } from '../kit/menus/PopoverMenuItem';

/** The rows of a menu that changes the language of the interface. */
export function LanguageMenuItems({ onClose }: { onClose: () => void }) {
  const { locale } = useLocale();
  return SUPPORTED_LOCALES.map(({ code, nativeName }) => (
    <PopoverMenuItem
      key={code}
      label={nativeName}
      checked={code === locale}
      onClick={() => {
        chooseLocale(code);
        onClose();
      }}
    />
  ));
}
