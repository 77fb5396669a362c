/*
 * Offers the interface fonts in a menu and writes the choice to the app settings store.
 */
import type { AppSettings } from '../../foundation/appSettings/appSettings';
import { useAppSettingsStore } from '../../foundation/appSettings/appSettingsStore';
import { useLocale } from '../../i18n/localeStore';
import { Select } from '../../kit/menus/Select';

type UiFont = AppSettings['uiFont'];

/**
 * Pairs of the stored value and the text key. The types stay literal, so the text keys below can
 * be checked, and a value that is not a UiFont is an error.
 */
const UI_FONTS = [
  ['system', 'ui_font_system'],
  ['lato', 'ui_font_lato'],
  ['google-sans', 'ui_font_google_sans'],
] as const satisfies readonly (readonly [UiFont, string])[];

/** The choice of the interface font. Each option is shown in its own font. */
export function UiFontSelect() {
  const { t } = useLocale();
  const uiFont = useAppSettingsStore((state) => state.uiFont);
  const { setUiFont } = useAppSettingsStore.getState();
  // The label's font comes from a CSS variable named after the value, such as --font-sans-lato, so
  // a new font needs a variable as well.
  const options = UI_FONTS.map(([value, text]) => ({
    value,
    label: <span style={{ fontFamily: `var(--font-sans-${value})` }}>{t(`settings.general.${text}`)}</span>,
    description: t(`settings.general.${text}_desc`),
  }));
  return (
    <Select
      ariaLabel={t('settings.general.ui_font')}
      menuWidth={240}
      options={options}
      value={uiFont}
      onChange={setUiFont}
    />
  );
}
