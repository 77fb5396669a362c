/*
 * Draws a button with an icon and attaches a delayed tooltip to it. The hook supplies the handlers
 * that drive the tooltip and the element to show, which is rendered beside the button. The
 * caller's own props still work, because handlers for the same event are chained.
 */
import type { ComponentProps, EventHandler, SyntheticEvent } from 'react';
import { AppIcon, type AppIconName } from './AppIcon';
import { type TooltipPlacement, useDelayedTooltip } from './useDelayedTooltip';

export interface TooltipIconButtonProps extends ComponentProps<'button'> {
  /** Shown as the tooltip, and the accessible name unless `aria-label` gives another. */
  label: string;
  icon?: AppIconName;
  iconSize?: number;
  tooltipPlacement?: TooltipPlacement;
  tooltipPill?: boolean;
}

/** An icon button of 28 px. `aria-pressed` or `aria-expanded` draw it as active. */
export function TooltipIconButton({
  label,
  icon,
  iconSize = 16,
  tooltipPlacement = 'auto',
  tooltipPill = false,
  className = 'qv-icon-button',
  children,
  ...rest
}: TooltipIconButtonProps) {
  const { triggerProps, element } = useDelayedTooltip(label, { placement: tooltipPlacement, pill: tooltipPill });
  // Props after `rest` win over it, so `type` can be overridden but the tooltip's handlers can't.
  // While the tooltip gives an `aria-describedby`, it replaces the caller's.
  return (
    <>
      <button
        type="button"
        {...rest}
        className={className}
        aria-label={rest['aria-label'] ?? label}
        aria-describedby={triggerProps['aria-describedby'] ?? rest['aria-describedby']}
        onMouseEnter={both(rest.onMouseEnter, triggerProps.onMouseEnter)}
        onMouseLeave={both(rest.onMouseLeave, triggerProps.onMouseLeave)}
        onMouseDown={both(rest.onMouseDown, triggerProps.onMouseDown)}
        onFocus={both(rest.onFocus, triggerProps.onFocus)}
        onBlur={both(rest.onBlur, triggerProps.onBlur)}
      >
        {icon && <AppIcon name={icon} size={iconSize} />}
        {children}
      </button>
      {element}
    </>
  );
}

/**
 * Without this, the tooltip's handler would replace the caller's. The caller's runs first, and
 * `preventDefault` there doesn't stop the second.
 */
function both<Event extends SyntheticEvent>(
  first: EventHandler<Event> | undefined,
  second: EventHandler<Event>,
): EventHandler<Event> {
  return (event) => {
    first?.(event);
    second(event);
  };
}
