/*
 * Exactly one source gets the singular text; zero also takes the counted one.
 */
import { t } from '../../../i18n/translate';

export function sourceCountText(count: number): string {
  return count === 1 ? t('web_search.source_one') : t('web_search.sources_count', { count });
}
