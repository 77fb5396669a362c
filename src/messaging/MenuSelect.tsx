import { type ReactNode, useId } from 'react';
import { AppIcon } from '../kit/AppIcon';
import { PopoverMenu } from '../kit/PopoverMenu';
import { PopoverMenuItem } from '../kit/PopoverMenuItem';
import { useMenuButton } from '../kit/useMenuButton';
import './MenuSelect.css';

interface MenuSelectProps {
  label: string;
  value: string;
  options: readonly { value: string; label: ReactNode }[];
  onChange: (value: string) => void;
}

/** A field of a dialog that is as wide as the others and opens its choices below. */
export function MenuSelect({ label, value, options, onChange }: MenuSelectProps) {
  const { anchor, close, menuButton } = useMenuButton();
  const id = useId();
  return (
    <div className="qv-field-label">
      <span id={`${id}-label`}>{label}</span>
      <button
        type="button"
        className="qv-select qv-select--wide"
        aria-labelledby={`${id}-label ${id}-value`}
        {...menuButton}
      >
        <span id={`${id}-value`} className="qv-truncate">
          {options.find((option) => option.value === value)?.label}
        </span>
        <AppIcon name="chevronDown" size={14} />
      </button>
      {anchor && (
        <PopoverMenu anchorEl={anchor} minWidth={anchor.offsetWidth} solid ariaLabel={label} onClose={close}>
          {options.map((option) => (
            <PopoverMenuItem
              key={option.value}
              label={option.label}
              checked={option.value === value}
              onClick={() => {
                close();
                onChange(option.value);
              }}
            />
          ))}
        </PopoverMenu>
      )}
    </div>
  );
}
