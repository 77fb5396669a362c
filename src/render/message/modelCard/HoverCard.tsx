import type { ComponentProps } from 'react';
import { createPortal } from 'react-dom';
import './HoverCard.css';

interface HoverCardProps extends ComponentProps<'div'> {
  /** In window pixels. */
  top: number;
  left: number;
}

/** Takes what `useHoverCard` gives, and is drawn above the page. */
export function HoverCard({ top, left, className, ...props }: HoverCardProps) {
  return createPortal(
    <div {...props} className={`qv-hover-card ${className ?? ''}`.trimEnd()} style={{ top, left }} />,
    document.body,
  );
}
