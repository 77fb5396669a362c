import { type CSSProperties, useId } from 'react';
import { FONT_SIZE_MAX, FONT_SIZE_MIN } from '../../foundation/appSettings/appSettings';
import { useAppSettingsStore } from '../../foundation/appSettings/appSettingsStore';
import { useLocale } from '../../i18n/localeStore';
import { SegmentedControl } from '../../kit/SegmentedControl';

const READING_WIDTH_OPTIONS = ['narrow', 'standard', 'wide'] as const;

/** The font size and the width of the text. Changes are visible at once beside the popover. */
export function ReadingPreferences() {
  const { t } = useLocale();
  const sliderId = useId();
  const fontSize = useAppSettingsStore((state) => state.fontSize);
  const width = useAppSettingsStore((state) => state.webReadingWidth);
  const { setFontSize, setWebReadingWidth } = useAppSettingsStore.getState();
  const fill = ((fontSize - FONT_SIZE_MIN) / (FONT_SIZE_MAX - FONT_SIZE_MIN)) * 100;
  return (
    <>
      <div className="qv-reading-head">
        <label htmlFor={sliderId}>{t('web.rail.text_size')}</label>
        <output htmlFor={sliderId}>{fontSize}px</output>
      </div>
      <input
        id={sliderId}
        type="range"
        className="qv-slider"
        style={{ '--qv-slider-fill': `${fill.toFixed(1)}%` } as CSSProperties}
        min={FONT_SIZE_MIN}
        max={FONT_SIZE_MAX}
        value={fontSize}
        onChange={(event) => setFontSize(event.currentTarget.valueAsNumber)}
      />
      <div className="qv-reading-head">{t('web.rail.width')}</div>
      <SegmentedControl
        ariaLabel={t('web.rail.width')}
        segments={READING_WIDTH_OPTIONS.map((value) => ({ value, label: t(`web.rail.width_${value}`) }))}
        value={width}
        onChange={setWebReadingWidth}
      />
    </>
  );
}
