/*
 * Draws three dots that animate one after another while something is awaited.
 */
import type { CSSProperties } from 'react';
import './TypingDots.css';

/**
 * Each index is both the key and the place in the wave: the delays are 0 s, 0.16 s and 0.32 s.
 */
const DOTS = [0, 1, 2];

interface TypingDotsProps {
  size?: number;
  gap?: number;
  color?: string;
  /** Describes the wait to screen readers. Without it, the dots are hidden from them. */
  ariaLabel?: string;
  motion?: 'bounce' | 'pulse';
  /**
   * Applied to the frame after `gap` and `color`, so it can override both.
   */
  style?: CSSProperties;
}

export function TypingDots({
  size = 6,
  gap = 4,
  color = 'var(--text-tertiary)',
  ariaLabel,
  motion = 'bounce',
  style,
}: TypingDotsProps) {
  return (
    <span
      {...(ariaLabel ? { role: 'status', 'aria-label': ariaLabel } : { 'aria-hidden': true })}
      className={`qv-typing-dots qv-typing-dots--${motion}`}
      style={{ gap, color, ...style }}
    >
      {DOTS.map((index) => (
        <span
          key={index}
          className={`qv-typing-dot qv-typing-dot--${motion}`}
          style={{ width: size, height: size, animationDelay: `${index * 0.16}s` }}
        />
      ))}
    </span>
  );
}
