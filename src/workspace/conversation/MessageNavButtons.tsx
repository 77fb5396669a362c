/*
 * Draws a round button whose glass look comes from an SVG filter that distorts what lies behind
 * it. The filter is part of the button and is referenced by id from the `backdropFilter` style,
 * while a class tells the styles whether the device can afford the effect.
 */
import { useId } from 'react';
import { hasGraphicsProcessor } from '../../composer/glass/hasGraphicsProcessor';
import { AppIcon } from '../../kit/icons/AppIcon';
import './MessageNavButtons.css';

interface MessageNavButtonsProps {
  direction: 'up' | 'down';
  onClick: () => void;
  /**
   * The button has only an icon, so this is its whole name for screen readers.
   */
  ariaLabel: string;
}

/** A round glass button over the conversation, for scrolling through it. */
export function MessageNavButtons({ direction, onClick, ariaLabel }: MessageNavButtonsProps) {
  // The id must be unique per button, and colons from `useId` are removed for use in `url(#…)`:
  // `:r1:` gives `qv-scroll-liquid-r1`.
  const filterId = `qv-scroll-liquid-${useId().replaceAll(':', '')}`;
  const surface = hasGraphicsProcessor() ? 'is-glass' : 'is-solid';
  return (
    <button
      type="button"
      className={`qv-scroll-nav-liquid-button is-${direction} ${surface}`}
      aria-label={ariaLabel}
      onClick={onClick}
    >
      <svg className="qv-scroll-nav-filter" aria-hidden focusable="false">
        <filter id={filterId} x="-35%" y="-35%" width="170%" height="170%" colorInterpolationFilters="sRGB">
          <feTurbulence type="fractalNoise" baseFrequency="0.018" numOctaves="2" seed="11" />
          <feGaussianBlur stdDeviation="0.55" result="noise" />
          <feDisplacementMap in="SourceGraphic" in2="noise" scale="14" xChannelSelector="R" yChannelSelector="B" />
        </filter>
      </svg>
      <span className="qv-scroll-nav-blur" />
      <span className="qv-scroll-nav-refraction" style={{ backdropFilter: `url(#${filterId})` }} />
      <span className="qv-scroll-nav-tint" />
      <span className="qv-scroll-nav-shine" />
      <AppIcon name={direction === 'down' ? 'chevronDown' : 'chevronUp'} size={16} strokeWidth={1.8} />
    </button>
  );
}
