import { AppIcon, type AppIconName } from '../icons/AppIcon';
import { TooltipButton, type TooltipButtonProps } from './TooltipButton';
import type { TooltipPlacement } from './useDelayedTooltip';

export interface TooltipIconButtonProps extends Omit<TooltipButtonProps, 'tooltip' | 'tooltipOptions'> {
  /** Shown as the tooltip, and the accessible name unless `aria-label` gives another. */
  label: string;
  icon?: AppIconName;
  iconSize?: number;
  tooltipPlacement?: TooltipPlacement;
  tooltipPill?: boolean;
  tooltipDelayMs?: number;
}

/** An icon button of 28 px. It looks active with `aria-pressed` or `aria-expanded`. */
export function TooltipIconButton({
  label,
  icon,
  iconSize = 16,
  tooltipPlacement = 'auto',
  tooltipPill = false,
  tooltipDelayMs,
  className = 'qv-icon-button',
  children,
  ...rest
}: TooltipIconButtonProps) {
  return (
    <TooltipButton
      aria-label={label}
      {...rest}
      className={className}
      tooltip={label}
      tooltipOptions={{ placement: tooltipPlacement, pill: tooltipPill, delayMs: tooltipDelayMs }}
    >
      {icon && <AppIcon name={icon} size={iconSize} />}
      {children}
    </TooltipButton>
  );
}
