import type { CSSProperties } from 'react';

interface ToggleSwitchProps {
  checked: boolean;
  onChange: (next: boolean) => void;
  ariaLabel: string;
  disabled?: boolean;
  style?: CSSProperties;
}

export function ToggleSwitch({ checked, onChange, ariaLabel, disabled = false, style }: ToggleSwitchProps) {
  return (
    <button
      type="button"
      role="switch"
      aria-checked={checked}
      aria-label={ariaLabel}
      disabled={disabled}
      className="qv-switch"
      style={style}
      onClick={() => onChange(!checked)}
    />
  );
}
