import { TooltipIconButton, type TooltipIconButtonProps } from '../../../kit/tooltips/TooltipIconButton';
import './ActionTooltipButton.css';

/** The tooltips of the small buttons around messages appear sooner than others. */
export const ACTION_TOOLTIP_DELAY_MS = 150;

/** A small button below a message. */
export function ActionTooltipButton(props: TooltipIconButtonProps) {
  return (
    <TooltipIconButton
      iconSize={14}
      tooltipPlacement="above"
      tooltipDelayMs={ACTION_TOOLTIP_DELAY_MS}
      className="qv-icon-button qv-message-action"
      {...props}
    />
  );
}
