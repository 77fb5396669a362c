import type { CSSProperties } from 'react';

/** The mascot's own colour, which nothing else in the interface uses. */
const MASCOT_AMBER = '#BA7517';

interface ZibboMascotIconProps {
  /** In pixels. */
  size?: number;
  className?: string;
  style?: CSSProperties;
}

/** The product's own logo: the mascot's head, with its tail at the lower left. */
export function ZibboMascotIcon({ size = 16, className, style }: ZibboMascotIconProps) {
  return (
    <svg
      width={size}
      height={size}
      viewBox="0 0 24 24"
      fill="none"
      className={className}
      style={{ flex: 'none', ...style }}
      aria-hidden
    >
      <circle cx="12" cy="12" r="10" fill={MASCOT_AMBER} opacity="0.15" />
      <path
        d="M12.4 5.4a6.4 6.4 0 1 1-3.5 11.76c-.9.62-2.05.98-3.3.98-.3 0-.42-.36-.2-.55.82-.72 1.2-1.66 1.2-2.66A6.4 6.4 0 0 1 12.4 5.4Z"
        fill={MASCOT_AMBER}
      />
      <circle cx="14.9" cy="10.3" r="1.15" fill="#fff" />
      <path d="M10.2 13.6c1.1 1.15 2.9 1.35 4.3.45" stroke="#fff" strokeWidth="1.1" strokeLinecap="round" />
    </svg>
  );
}
