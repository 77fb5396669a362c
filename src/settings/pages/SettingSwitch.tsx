import type { AppSettings } from '../../foundation/appSettings/appSettings';
import { useAppSettingsStore } from '../../foundation/appSettings/appSettingsStore';
import { useLocale } from '../../i18n/localeStore';
import type { LabelKey } from '../../i18n/translate';
import { SettingsToggleRow } from '../blocks/SettingsRow';

type SwitchSetting = { [Key in keyof AppSettings]: AppSettings[Key] extends boolean ? Key : never }[keyof AppSettings];

/** The texts below `settings.general` that have a description. */
type DescribedText<Key = LabelKey> = Key extends `settings.general.${infer Name}`
  ? `settings.general.${Name}_desc` extends LabelKey
    ? Name
    : never
  : never;

interface SettingSwitchProps {
  setting: SwitchSetting;
  /** The last part of the label's key. The description has the same key with "_desc" at its end. */
  text: DescribedText;
}

/** A row with a switch for a setting that is on or off. */
export function SettingSwitch({ setting, text }: SettingSwitchProps) {
  const { t } = useLocale();
  const checked = useAppSettingsStore((state) => state[setting]);
  return (
    <SettingsToggleRow
      label={t(`settings.general.${text}`)}
      description={t(`settings.general.${text}_desc`)}
      checked={checked}
      onChange={(next) => useAppSettingsStore.getState()[setterOf(setting)](next)}
    />
  );
}

function setterOf<Key extends SwitchSetting>(setting: Key) {
  return `set${setting.charAt(0).toUpperCase()}${setting.slice(1)}` as `set${Capitalize<Key>}`;
}
