import type { CSSProperties } from 'react';

/** The mascot's own amber; nothing else in the interface uses it. */
const MASCOT_AMBER = '#BA7517';

export interface ZibboMascotIconProps {
  /** In pixels. */
  size?: number;
  className?: string;
  style?: CSSProperties;
}

export function ZibboMascotIcon({ size = 16, className, style }: ZibboMascotIconProps) {
  return (
    <svg width={size} height={size} viewBox="0 0 24 24" fill="none" className={className} style={style} aria-hidden>
      <circle cx="12" cy="12" r="10" fill={MASCOT_AMBER} opacity="0.15" />
    </svg>
  );
}
