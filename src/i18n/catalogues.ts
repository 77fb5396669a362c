import type { LocaleInfo } from '../../common/locales';
import { EN_TRANSLATIONS } from './en/catalogue';

/** Texts by key. If a language lacks a key, its English text is shown. */
export type Catalogue = Readonly<Record<string, string>>;

/** How to load each translation, in menu order. */
const translations: Partial<Record<string, () => Promise<{ catalogue: Catalogue }>>> = {
  'zh-CN': () => import('./zh-CN/catalogue'),
  'zh-TW': () => import('./zh-TW/catalogue'),
  ja: () => import('./ja/catalogue'),
  ko: () => import('./ko/catalogue'),
  ru: () => import('./ru/catalogue'),
  fr: () => import('./fr/catalogue'),
  de: () => import('./de/catalogue'),
  es: () => import('./es/catalogue'),
} satisfies Record<Exclude<LocaleInfo['code'], 'en'>, unknown>;

const english: Catalogue = EN_TRANSLATIONS;

/** Contains every language from the start, with `null` until its texts are loaded. */
const catalogues = new Map<string, Catalogue | null>([['en', english]]);
for (const code of Object.keys(translations)) catalogues.set(code, null);

/** Adds a language, or replaces its whole catalogue. This doesn't render any view again. */
export function registerLocale(code: string, catalogue: Catalogue): void {
  catalogues.set(code, catalogue);
}

export function getRegisteredLocales(): string[] {
  return [...catalogues.keys()];
}

/** Returns undefined if the texts are already loaded. If they can't be loaded, the language shows English texts. */
export function loadCatalogue(code: string): Promise<void> | undefined {
  const load = translations[code];
  if (catalogues.get(code) || !load) return undefined;
  return load().then(
    ({ catalogue }) => {
      // Keeps texts that were registered in the meantime.
      if (!catalogues.get(code)) catalogues.set(code, catalogue);
    },
    (error) => console.error(`[i18n] The texts of "${code}" could not be loaded:`, error),
  );
}

/** Returns the text and its language, which decides the plural form. */
export function findText(code: string, key: string): { text: string; language: string } | undefined {
  const text = catalogues.get(code)?.[key];
  if (text !== undefined) return { text, language: code };
  return english[key] === undefined ? undefined : { text: english[key], language: 'en' };
}
