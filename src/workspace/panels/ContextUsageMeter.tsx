/*
 * Draws the used share of a token capacity as a bar with figures, and adds a warning near the
 * limit.
 */
import { formatTokenCapacity } from '../../foundation/text/formatTokenCapacity';
import { useLocale } from '../../i18n/localeStore';

const CONTEXT_WARNING_RATIO = 0.85;

interface ContextUsageMeterProps {
  /** Null if unknown. */
  usedTokens: number | null;
  capacityTokens: number;
}

export function ContextUsageMeter({ usedTokens, capacityTokens }: ContextUsageMeterProps) {
  const { t, locale } = useLocale();
  // Zero is treated like unknown. A capacity of zero or less is caught too, as it would give no
  // usable ratio.
  if (!usedTokens || capacityTokens <= 0) {
    return <p className="qv-inspector-caption">{t('info.context_usage.empty')}</p>;
  }
  const ratio = Math.min(usedTokens / capacityTokens, 1);
  // Only the label is rounded. 84,800 of 100,000 reads 85% but gives no warning, as 0.848 is below
  // the limit. For 400 the label reads 0%, while the bar keeps its minimum width of 1.5%.
  const percent = Math.round(ratio * 100);
  const isNearlyFull = ratio >= CONTEXT_WARNING_RATIO;
  return (
    <div className={isNearlyFull ? 'qv-context-meter is-nearly-full' : 'qv-context-meter'}>
      <div className="qv-context-meter-track">
        <div style={{ width: `${Math.max(ratio * 100, 1.5)}%` }} />
      </div>
      <p className="qv-context-meter-figures">
        {t('info.context_usage.ratio', {
          used: usedTokens.toLocaleString(locale),
          capacity: formatTokenCapacity(capacityTokens),
        })}
        <span>{percent}%</span>
      </p>
      {isNearlyFull && <p className="qv-context-meter-warning">{t('info.context_usage.warning')}</p>}
    </div>
  );
}
