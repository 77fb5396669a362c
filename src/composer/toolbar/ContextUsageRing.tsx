/*
 * Draws the share of the context window in use as a small ring with a percentage, and gives the
 * exact numbers in a tooltip. The outer component reads the usage and the inner one does the
 * formatting and drawing, so the latter can be skipped while the usage stays the same.
 */
import { memo } from 'react';
import { useLocale } from '../../i18n/localeStore';
import { useDelayedTooltip } from '../../kit/tooltips/useDelayedTooltip';
import { type ContextUsage, useContextUsage } from './contextUsage';
import './ContextUsageRing.css';

const SIZE = 13;
const STROKE = 1.8;
/**
 * The stroke is centred on the radius, so half of it lies outside: 5.6 + 0.9 = 6.5, exactly half
 * of the size. A larger radius would be cut off at the edge.
 */
const RADIUS = (SIZE - STROKE) / 2;
const CIRCUMFERENCE = 2 * Math.PI * RADIUS;
/**
 * Compared with the share before rounding: 0.846 is shown as 85% but isn't in the danger style
 * yet.
 */
const DANGER_SHARE = 0.85;
/** Keeps a dot visible even for a short conversation. */
const MIN_DRAWN_SHARE = 0.04;
const TOOLTIP_DELAY_MS = 300;

/** Shows how full the model's context window is. Hidden until a reply has reported its tokens. */
export function ContextUsageRing() {
  const usage = useContextUsage();
  // Spread into single props, because memo compares them one by one. A new usage object with equal
  // values then doesn't render the ring again.
  return usage && <Ring {...usage} />;
}

// Memoized, because formatting numbers is slow, and the composer renders with every keystroke.
const Ring = memo(function Ring({ tokens, capacity, modelName, panelSize }: ContextUsage) {
  const { t, locale } = useLocale();
  const title = t('chat.input.context.tooltip_title');
  const numbers = { used: tokens.toLocaleString(locale), capacity: capacity.toLocaleString(locale) };
  const value = t('chat.input.context.tooltip_value', numbers);
  const note = panelSize && t('chat.input.context.committee_note', { count: panelSize, model: modelName });
  const { triggerProps, element } = useDelayedTooltip(title, {
    placement: 'above',
    hint: note ? `${value} · ${note}` : value,
    delayMs: TOOLTIP_DELAY_MS,
  });

  // Capped for the ring and the percentage only. If the tokens exceed the capacity, the ring is
  // full at 100%, while the tooltip shows the real numbers.
  const share = Math.min(tokens / capacity, 1);
  // At least 1, so 0.2% doesn't read as 0%. The ring has its own minimum: at a share of 0.02 the
  // text says 2%, but the arc covers 0.04 of the circle.
  const percent = Math.max(1, Math.round(share * 100));
  const circle = { cx: SIZE / 2, cy: SIZE / 2, r: RADIUS, fill: 'none', strokeWidth: STROKE };
  return (
    <span
      role="img"
      aria-label={`${title}: ${numbers.used} / ${numbers.capacity} tokens (${percent}%)`}
      className={share >= DANGER_SHARE ? 'qv-context-ring qv-context-ring--danger' : 'qv-context-ring'}
      {...triggerProps}
    >
      <svg width={SIZE} height={SIZE} aria-hidden>
        <circle {...circle} stroke="var(--border-tertiary)" />
        <circle
          {...circle}
          stroke="currentColor"
          strokeLinecap="round"
          strokeDasharray={CIRCUMFERENCE}
          strokeDashoffset={CIRCUMFERENCE * (1 - Math.max(share, MIN_DRAWN_SHARE))}
        />
      </svg>
      {panelSize && '≈'}
      {percent}%{element}
    </span>
  );
});
