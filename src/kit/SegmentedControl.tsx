import { type ReactNode, useId } from 'react';
import { AppIcon, type AppIconName } from './icons/AppIcon';
import { useDelayedTooltip } from './tooltips/useDelayedTooltip';

interface Segment<Value extends string> {
  value: Value;
  /** The text of the segment. With an icon, its accessible name and tooltip. */
  label: string;
  icon?: AppIconName;
  /** Shown in place of the label. */
  content?: ReactNode;
}

interface SegmentedControlProps<Value extends string> {
  ariaLabel: string;
  segments: readonly Segment<Value>[];
  value: Value;
  onChange: (next: Value) => void;
  disabled?: boolean;
}

/** Lets the user choose one of a few values. Built from radio buttons, so the arrow keys change the choice. */
export function SegmentedControl<Value extends string>({
  ariaLabel,
  segments,
  value,
  onChange,
  disabled = false,
}: SegmentedControlProps<Value>) {
  const groupName = useId();
  return (
    <div role="radiogroup" aria-label={ariaLabel} className="qv-segments">
      {segments.map((segment) => (
        <SegmentLabel key={segment.value} tooltip={segment.icon ? segment.label : ''}>
          <input
            type="radio"
            className="qv-visually-hidden"
            name={groupName}
            checked={segment.value === value}
            disabled={disabled}
            aria-label={segment.label}
            onChange={() => onChange(segment.value)}
          />
          {segment.icon ? <AppIcon name={segment.icon} size={15} /> : (segment.content ?? segment.label)}
        </SegmentLabel>
      ))}
    </div>
  );
}

function SegmentLabel({ tooltip, children }: { tooltip: string; children: ReactNode }) {
  const { triggerProps, element } = useDelayedTooltip(tooltip);
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the radio button is one of its children
    <label className="qv-segment" {...triggerProps}>
      {children}
      {element}
    </label>
  );
}
