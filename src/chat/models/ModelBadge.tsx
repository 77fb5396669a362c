/*
 * Shows a model's badge under a readable name, or the raw key if it's unknown.
 */
import { useLocale } from '../../i18n/localeStore';

export function ModelBadge({ badge }: { badge: string }) {
  const { t } = useLocale();
  const names: Record<string, string> = { max: 'Max', beta: t('model_selector.badge.beta') };
  return <span className="qv-badge">{names[badge] ?? badge}</span>;
}
