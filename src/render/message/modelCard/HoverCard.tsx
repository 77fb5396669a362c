import type { ComponentProps } from 'react';
import { createPortal } from 'react-dom';
import './HoverCard.css';

interface HoverCardProps extends ComponentProps<'div'> {
  /** In window pixels. */
  top: number;
  left: number;
}

/** A card above the page. Spread the `cardProps` of `useHoverCard` on it. */
export function HoverCard({ top, left, className, ...props }: HoverCardProps) {
  return createPortal(
    <div {...props} className={`qv-hover-card ${className ?? ''}`.trimEnd()} style={{ top, left }} />,
    document.body,
  );
}
