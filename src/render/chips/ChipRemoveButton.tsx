import { useLocale } from '../../i18n/localeStore';
import { AppIcon } from '../../kit/icons/AppIcon';
import { TooltipButton } from '../../kit/tooltips/TooltipButton';
import './ChipRemoveButton.css';

interface ChipRemoveButtonProps {
  onClick: () => void;
  size?: 'small' | 'normal';
  /** Default: "Remove". */
  label?: string;
  /** What is removed, if the label doesn't say it. */
  target?: string;
}

/** A button in the corner of a chip, which must be positioned. */
export function ChipRemoveButton({ onClick, size = 'normal', label, target }: ChipRemoveButtonProps) {
  const { t } = useLocale();
  const name = label ?? t('upload.remove');
  return (
    <TooltipButton
      className={`qv-chip-remove qv-chip-remove--${size}`}
      aria-label={target ? `${name}: ${target}` : name}
      tooltip={name}
      onClick={(event) => {
        event.stopPropagation();
        onClick();
      }}
    >
      <AppIcon name="close" size={size === 'small' ? 8 : 10} strokeWidth={3} />
    </TooltipButton>
  );
}
