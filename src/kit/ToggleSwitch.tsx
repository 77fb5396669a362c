/*
 * Draws a switch from a plain button and keeps no state: a press only reports the opposite value,
 * and the switch moves once the parent passes it back as `checked`.
 */
import type { CSSProperties } from 'react';

interface ToggleSwitchProps {
  checked: boolean;
  /**
   * Receives the wanted value, not the event: `false` when pressed while on.
   */
  onChange: (next: boolean) => void;
  ariaLabel: string;
  /** The id of an element with a longer description. */
  describedBy?: string;
  disabled?: boolean;
  style?: CSSProperties;
}

export function ToggleSwitch({
  checked,
  onChange,
  ariaLabel,
  describedBy,
  disabled = false,
  style,
}: ToggleSwitchProps) {
  return (
    <button
      type="button"
      role="switch"
      aria-checked={checked}
      aria-label={ariaLabel}
      aria-describedby={describedBy}
      disabled={disabled}
      className="qv-switch"
      style={style}
      onClick={() => onChange(!checked)}
    />
  );
}
