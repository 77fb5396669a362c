import { type ComponentProps, type ReactNode, useEffect, useId, useState } from 'react';
import { hasGraphicsProcessor } from './hasGraphicsProcessor';
import './LiquidGlassComposerCard.css';

/** How the rim of the glass distorts what is behind it. */
const LIQUID_GLASS_FILTER = { scale: 26, noiseBaseFrequency: '0.006 0.036', noiseBlur: 0.85 };

/**
 * The composer's card. It is made of glass, through which the conversation is slightly visible, or solid if glass would
 * slow down typing.
 */
export function LiquidGlassComposerCard({ className, children, ...rest }: ComponentProps<'div'>) {
  const [isGlass, setIsGlass] = useState(false);
  useEffect(() => {
    const callback = requestIdleCallback(() => setIsGlass(hasGraphicsProcessor()));
    return () => cancelIdleCallback(callback);
  }, []);
  return (
    <div
      {...rest}
      className={['qv-chat-composer-card qv-liquid-glass-composer', isGlass && 'is-glass', className]
        .filter(Boolean)
        .join(' ')}
    >
      <LiquidGlassLayers>{children}</LiquidGlassLayers>
    </div>
  );
}

function LiquidGlassLayers({ children }: { children: ReactNode }) {
  const filterId = `qv-composer-liquid-${useId().replaceAll(':', '')}`;
  return (
    <>
      <svg className="qv-composer-liquid-filter" aria-hidden focusable="false">
        <filter id={filterId} x="-18%" y="-28%" width="136%" height="156%" colorInterpolationFilters="sRGB">
          <feTurbulence
            type="fractalNoise"
            baseFrequency={LIQUID_GLASS_FILTER.noiseBaseFrequency}
            numOctaves="2"
            seed="17"
          />
          <feGaussianBlur stdDeviation={LIQUID_GLASS_FILTER.noiseBlur} result="noise" />
          <feDisplacementMap
            in="SourceGraphic"
            in2="noise"
            scale={LIQUID_GLASS_FILTER.scale}
            xChannelSelector="R"
            yChannelSelector="B"
          />
        </filter>
      </svg>
      <div aria-hidden className="qv-composer-liquid-blur" />
      <div
        aria-hidden
        className="qv-composer-liquid-refraction"
        style={{ backdropFilter: `url(#${filterId}) blur(0.7px) saturate(175%)` }}
      />
      <div aria-hidden className="qv-composer-liquid-tint" />
      <div aria-hidden className="qv-composer-liquid-shine" />
      <div className="qv-composer-liquid-content">{children}</div>
    </>
  );
}
