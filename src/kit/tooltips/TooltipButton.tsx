/*
 * Renders a button together with the tooltip that `useDelayedTooltip` controls through the
 * button's mouse and focus events. The caller's props are spread first and the merged handlers
 * follow, so a caller's `onFocus` runs in addition to the tooltip's instead of replacing it. A
 * description from the tooltip takes precedence over the caller's.
 */
import type { ComponentProps, EventHandler, SyntheticEvent } from 'react';
import { type TooltipOptions, useDelayedTooltip } from './useDelayedTooltip';

export interface TooltipButtonProps extends ComponentProps<'button'> {
  /** What a press does, if the button doesn't say it. */
  tooltip: string;
  tooltipOptions?: TooltipOptions;
}

/** A button with a tooltip that appears on hover and keyboard focus. */
export function TooltipButton({ tooltip, tooltipOptions, ...rest }: TooltipButtonProps) {
  const { triggerProps, element } = useDelayedTooltip(tooltip, tooltipOptions);
  return (
    <>
      <button
        type="button"
        {...rest}
        aria-describedby={triggerProps['aria-describedby'] ?? rest['aria-describedby']}
        onMouseEnter={both(rest.onMouseEnter, triggerProps.onMouseEnter)}
        onMouseLeave={both(rest.onMouseLeave, triggerProps.onMouseLeave)}
        onMouseDown={both(rest.onMouseDown, triggerProps.onMouseDown)}
        onFocus={both(rest.onFocus, triggerProps.onFocus)}
        onBlur={both(rest.onBlur, triggerProps.onBlur)}
      />
      {element}
    </>
  );
}

function both<Event extends SyntheticEvent>(
  first: EventHandler<Event> | undefined,
  second: EventHandler<Event>,
): EventHandler<Event> {
  // The second handler also runs after `preventDefault` in the first, because nothing checks for
  // it.
  return (event) => {
    first?.(event);
    second(event);
  };
}
