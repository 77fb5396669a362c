import { AppIcon } from '../shell/kit/AppIcon';
import './ChipRemoveButton.css';

interface ChipRemoveButtonProps {
  onClick: () => void;
  size?: 'small' | 'normal';
  label?: string;
}

/** Stands in the corner of a chip, which must be positioned. */
export function ChipRemoveButton({ onClick, size = 'normal', label }: ChipRemoveButtonProps) {
  const name = label ?? 'Remove';
  return (
    <button
      type="button"
      className={`qv-chip-remove qv-chip-remove--${size}`}
      aria-label={name}
      title={name}
      onClick={(event) => {
        event.stopPropagation();
        onClick();
      }}
    >
      <AppIcon name="close" size={size === 'small' ? 8 : 10} strokeWidth={3} />
    </button>
  );
}
