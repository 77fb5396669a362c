import { hasTranslation } from './catalogues';
import { type LocaleInfo, SUPPORTED_LOCALES } from './locales';

/** The languages that this build has texts for, in menu order. */
export function offeredLocales(): LocaleInfo[] {
  return SUPPORTED_LOCALES.filter(({ code }) => hasTranslation(code));
}
