/*
 * Lays out one setting: a label, an optional description and the control beside or below them. The
 * label is a plain paragraph that isn't tied to the control, so a control needs an accessible name
 * of its own. The toggle row passes its label on for this, and links its switch to the description
 * by a generated id.
 */
import { type ReactNode, useId } from 'react';
import { ToggleSwitch } from '../../kit/ToggleSwitch';
import './SettingsRow.css';

interface SettingsRowProps {
  label: string;
  description?: string;
  /** The id of the description, for a control that refers to it. */
  descriptionId?: string;
  /** Puts the control below the text instead of beside it. */
  stacked?: boolean;
  /** The control. */
  children: ReactNode;
}

export function SettingsRow({ label, description, descriptionId, stacked = false, children }: SettingsRowProps) {
  return (
    <div className={stacked ? 'settings-row settings-row--stacked' : 'settings-row'}>
      <div className="settings-row-text">
        <p className="settings-row-label">{label}</p>
        {description && (
          <p id={descriptionId} className="settings-description">
            {description}
          </p>
        )}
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
  const descriptionId = useId();
  // Without a description no element carries the id, so the switch doesn't refer to it either.
  return (
    <SettingsRow label={label} description={description} descriptionId={descriptionId}>
      <ToggleSwitch ariaLabel={label} describedBy={description && descriptionId} {...toggle} />
    </SettingsRow>
  );
}
