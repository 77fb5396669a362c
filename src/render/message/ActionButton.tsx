/*
 * Gives TooltipIconButton defaults that `props`, spread last, can override: a `className` from the
 * caller replaces both classes.
 */
import { TooltipIconButton, type TooltipIconButtonProps } from '../../shell/kit/TooltipIconButton';
import './ActionButton.css';

/** A small button below a message. */
export function ActionButton(props: TooltipIconButtonProps) {
  return (
    <TooltipIconButton iconSize={14} tooltipPlacement="above" className="qv-icon-button qv-message-action" {...props} />
  );
}
