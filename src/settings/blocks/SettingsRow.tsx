import type { ReactNode } from 'react';
import { ToggleSwitch } from '../../kit/ToggleSwitch';
import './SettingsRow.css';

interface SettingsRowProps {
  label: string;
  description?: string;
  /** Puts the control below the text instead of beside it. */
  stacked?: boolean;
  /** The control. */
  children: ReactNode;
}

export function SettingsRow({ label, description, stacked = false, children }: SettingsRowProps) {
  return (
    <div className={stacked ? 'settings-row settings-row--stacked' : 'settings-row'}>
      <div className="settings-row-text">
        <p className="settings-row-label">{label}</p>
        {description && <p className="settings-description">{description}</p>}
      </div>
      {children}
    </div>
  );
}

interface SettingsToggleRowProps {
  label: string;
  description?: string;
  checked: boolean;
  onChange: (next: boolean) => void;
}

export function SettingsToggleRow({ label, description, ...toggle }: SettingsToggleRowProps) {
  return (
    <SettingsRow label={label} description={description}>
      <ToggleSwitch ariaLabel={label} {...toggle} />
    </SettingsRow>
  );
}
