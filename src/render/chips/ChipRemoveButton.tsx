import { AppIcon } from '../../kit/icons/AppIcon';
import { TooltipButton } from '../../kit/tooltips/TooltipButton';
import './ChipRemoveButton.css';

interface ChipRemoveButtonProps {
  onClick: () => void;
  size?: 'small' | 'normal';
  label?: string;
  /** What is removed, where the label does not say it. */
  target?: string;
}

/** Stands in the corner of a chip, which must be positioned. */
export function ChipRemoveButton({ onClick, size = 'normal', label = 'Remove', target }: ChipRemoveButtonProps) {
  return (
    <TooltipButton
      className={`qv-chip-remove qv-chip-remove--${size}`}
      aria-label={target ? `${label}: ${target}` : label}
      tooltip={label}
      onClick={(event) => {
        event.stopPropagation();
        onClick();
      }}
    >
      <AppIcon name="close" size={size === 'small' ? 8 : 10} strokeWidth={3} />
    </TooltipButton>
  );
}
