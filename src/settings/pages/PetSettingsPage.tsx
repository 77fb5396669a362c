/*
 * Controls the desktop mascot: whether it is shown, whether it reacts to activity, its size and
 * its position. The switches and the slider write to the app settings store, while the position is
 * reset by a message to the desktop host. The host is also asked at intervals whether the mascot
 * can appear at all, and a warning is shown if the mascot is on but cannot. While the mascot is
 * off, the other controls are blocked but keep showing their stored values.
 */
import { type CSSProperties, useEffect, useState } from 'react';
import { useAppSettingsStore } from '../../foundation/appSettings/appSettingsStore';
import { useLocale } from '../../i18n/localeStore';
import { Button } from '../../kit/Button';
import { AppIcon } from '../../kit/icons/AppIcon';
import { SettingsRow, SettingsToggleRow } from '../blocks/SettingsRow';
import { SettingsSection } from '../blocks/SettingsSection';
import './PetSettingsPage.css';

/** In pixels. The setting accepts only these sizes. */
const SIZE = { min: 160, max: 240, step: 20 };

/**
 * A change on the desktop shows up on this page after about this time at the latest, plus the time
 * the host takes to respond.
 */
const ASK_INTERVAL_MS = 2000;

export function PetSettingsPage() {
  const { t } = useLocale();
  const isEnabled = useAppSettingsStore((state) => state.desktopPetEnabled);
  const isActivityEnabled = useAppSettingsStore((state) => state.desktopPetActivityEnabled);
  const canAppear = useCanAppear();
  const { setDesktopPetEnabled, setDesktopPetActivityEnabled } = useAppSettingsStore.getState();
  // Does nothing without a desktop host. A failure is swallowed, since it would otherwise surface
  // as an unhandled rejection.
  const resetPosition = () => void window.desktopBridge?.invoke('desktop-zibbo:reset-position').catch(() => {});
  return (
    <SettingsSection title={t('settings.pet.section')} description={t('settings.pet.section_desc')}>
      <SettingsToggleRow
        label={t('settings.pet.enabled')}
        description={t('settings.pet.enabled_desc')}
        checked={isEnabled}
        onChange={setDesktopPetEnabled}
      />
      {isEnabled && !canAppear && (
        <p role="status" className="settings-pet-absence">
          <AppIcon name="warning" size={15} />
          {t('settings.pet.no_transparency')}
        </p>
      )}
      <div className="settings-pet-details" inert={!isEnabled}>
        <SettingsToggleRow
          label={t('settings.pet.activity')}
          description={t('settings.pet.activity_desc')}
          checked={isActivityEnabled}
          onChange={setDesktopPetActivityEnabled}
        />
      </div>
      <SettingsRow label={t('settings.pet.size')} description={t('settings.pet.size_desc')}>
        <SizeSlider isDisabled={!isEnabled} />
      </SettingsRow>
      <SettingsRow label={t('settings.pet.reset_position')} description={t('settings.pet.reset_position_desc')}>
        <Button disabled={!isEnabled} onClick={resetPosition}>
          {t('settings.pet.reset_position_action')}
        </Button>
      </SettingsRow>
    </SettingsSection>
  );
}

/**
 * Returns whether the desktop can show the mascot. Polls the host, because the user may turn the desktop's effects on
 * while this page is open.
 */
function useCanAppear(): boolean {
  // Starts as true so that the warning does not flash up before the host has responded. It also
  // stays true if there is no host.
  const [canAppear, setCanAppear] = useState(true);
  useEffect(() => {
    // A failed request keeps the last known answer instead of changing the warning.
    const ask = () => window.desktopBridge?.invoke('desktop-zibbo:can-appear').then(setCanAppear, () => {});
    // The interval first fires after a full period, so the first request is made by hand.
    ask();
    const timer = setInterval(ask, ASK_INTERVAL_MS);
    return () => clearInterval(timer);
  }, []);
  return canAppear;
}

function SizeSlider({ isDisabled }: { isDisabled: boolean }) {
  const { t } = useLocale();
  const size = useAppSettingsStore((state) => state.desktopPetSize);
  const { setDesktopPetSize } = useAppSettingsStore.getState();
  // The same text serves as the spoken value of the slider and as the visible label. The label is
  // hidden from screen readers so that they do not read it twice.
  const value = t('settings.pet.size_value', { size });
  // The fill is the share of the range that lies below the current size: 160 gives 0%, 200 gives
  // (200 - 160) / 80 = 50% and 240 gives 100%. The spread of SIZE sets the min, max and step of
  // the input, so the fill and the slider use the same bounds.
  return (
    <div className="settings-pet-size">
      <input
        type="range"
        className="qv-slider"
        aria-label={t('settings.pet.size')}
        aria-valuetext={value}
        style={{ '--qv-slider-fill': `${((size - SIZE.min) / (SIZE.max - SIZE.min)) * 100}%` } as CSSProperties}
        {...SIZE}
        value={size}
        disabled={isDisabled}
        onChange={(event) => setDesktopPetSize(event.currentTarget.valueAsNumber)}
      />
      <span aria-hidden>{value}</span>
    </div>
  );
}
