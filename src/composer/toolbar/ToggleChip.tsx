import type { AppIconName } from '../../kit/icons/AppIcon';
import { TooltipIconButton } from '../../kit/tooltips/TooltipIconButton';
import './ToggleChip.css';

interface ToggleChipProps {
  icon: AppIconName;
  label: string;
  tooltip: string;
  active: boolean;
  onToggle: () => void;
  /** Never shows the label. */
  compact?: boolean;
  className?: string;
}

/** A switch of the toolbar: an icon that also shows its label while it is on. */
export function ToggleChip({ icon, label, tooltip, active, onToggle, compact = false, className }: ToggleChipProps) {
  return (
    <TooltipIconButton
      label={tooltip}
      aria-label={label}
      aria-pressed={active}
      icon={icon}
      iconSize={14}
      tooltipPlacement="above"
      className={['qv-chip qv-toggle-chip', className].filter(Boolean).join(' ')}
      onClick={onToggle}
    >
      <span className={active && !compact ? 'qv-toggle-chip-label is-shown' : 'qv-toggle-chip-label'}>{label}</span>
    </TooltipIconButton>
  );
}
