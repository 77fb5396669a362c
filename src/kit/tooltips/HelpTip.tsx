import { AppIcon } from '../icons/AppIcon';
import { useDelayedTooltip } from './useDelayedTooltip';

const SHOW_DELAY_MS = 300;

interface HelpTipProps {
  tip: string;
  size?: number;
}

/** A small question mark beside a title, with an explanation that appears on hover and keyboard focus. */
export function HelpTip({ tip, size = 13 }: HelpTipProps) {
  const { triggerProps, element } = useDelayedTooltip(tip, { placement: 'above', prose: true, delayMs: SHOW_DELAY_MS });
  return (
    <>
      <span
        {...triggerProps}
        role="img"
        aria-label={tip}
        aria-describedby={undefined}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: keyboard users read the tip here too
        tabIndex={0}
        className="qv-help-tip"
      >
        <AppIcon name="helpCircle" size={size} />
      </span>
      {element}
    </>
  );
}
