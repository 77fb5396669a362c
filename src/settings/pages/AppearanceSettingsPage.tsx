import type { CSSProperties } from 'react';
import { FONT_SIZE_MAX, FONT_SIZE_MIN } from '../../foundation/appSettings/appSettings';
import { useAppSettingsStore } from '../../foundation/appSettings/appSettingsStore';
import { isChatAppShell } from '../../foundation/device/runtime';
import { useLocale } from '../../i18n/localeStore';
import { SegmentedControl } from '../../kit/SegmentedControl';
import { SettingsRow } from '../blocks/SettingsRow';
import { SettingsSection } from '../blocks/SettingsSection';
import { LanguageSelect } from './LanguageSelect';
import { SettingSwitch } from './SettingSwitch';
import { SidebarLayoutPicker } from './SidebarLayoutPicker';
import { UiFontSelect } from './UiFontSelect';
import './AppearanceSettingsPage.css';

export function AppearanceSettingsPage() {
  const { t } = useLocale();
  const theme = useAppSettingsStore((state) => state.theme);
  const { setTheme } = useAppSettingsStore.getState();
  return (
    <SettingsSection title={t('settings.general.preferences')} anchor="display">
      <SettingsRow label={t('settings.general.theme')}>
        <SegmentedControl
          ariaLabel={t('settings.general.theme')}
          segments={[
            { value: 'system', icon: 'monitor', label: t('settings.general.theme_system') },
            { value: 'light', icon: 'sun', label: t('settings.general.theme_light') },
            { value: 'dark', icon: 'moon', label: t('settings.general.theme_dark') },
          ]}
          value={theme}
          onChange={setTheme}
        />
      </SettingsRow>
      {isChatAppShell() && (
        <SettingsRow
          stacked
          label={t('settings.general.sidebar_layout')}
          description={t('settings.general.sidebar_layout_desc')}
        >
          <SidebarLayoutPicker />
        </SettingsRow>
      )}
      <SettingsRow label={t('settings.general.ui_font')}>
        <UiFontSelect />
      </SettingsRow>
      {isMacDesktopRuntime() && <SettingSwitch setting="fontSmoothing" text="font_smoothing" />}
      <SettingsRow label={t('settings.general.font_size')}>
        <FontSizeSlider />
      </SettingsRow>
      <SettingSwitch setting="compactMode" text="compact_mode" />
      <SettingsRow label={t('settings.general.language_title')} description={t('settings.general.language_desc')}>
        <LanguageSelect />
      </SettingsRow>
    </SettingsSection>
  );
}

function FontSizeSlider() {
  const { t } = useLocale();
  const fontSize = useAppSettingsStore((state) => state.fontSize);
  const { setFontSize } = useAppSettingsStore.getState();
  const fill = (fontSize - FONT_SIZE_MIN) / (FONT_SIZE_MAX - FONT_SIZE_MIN);
  return (
    <div className="settings-font-size">
      <input
        type="range"
        aria-label={t('settings.general.font_size')}
        aria-valuetext={`${fontSize} px`}
        className="qv-slider"
        style={{ '--qv-slider-fill': `${fill * 100}%` } as CSSProperties}
        min={FONT_SIZE_MIN}
        max={FONT_SIZE_MAX}
        value={fontSize}
        onChange={(event) => setFontSize(event.currentTarget.valueAsNumber)}
      />
      <span aria-hidden>{fontSize} px</span>
    </div>
  );
}

function isMacDesktopRuntime(): boolean {
  const { runtime, platform } = document.documentElement.dataset;
  return runtime === 'desktop' && platform === 'darwin';
}
