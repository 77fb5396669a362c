import { EN_TRANSLATIONS } from './en/catalogue';

/** Texts by key. A key that a language lacks shows its English text. */
export type Catalogue = Readonly<Record<string, string>>;

const english: Catalogue = EN_TRANSLATIONS;
const catalogues = new Map<string, Catalogue>([['en', english]]);

/** Adds a language, or replaces the whole catalogue of one that is there. No view renders again because of it. */
export function registerLocale(code: string, catalogue: Catalogue): void {
  catalogues.set(code, catalogue);
}

export function getRegisteredLocales(): string[] {
  return [...catalogues.keys()];
}

export function findText(code: string, key: string): string | undefined {
  return catalogues.get(code)?.[key] ?? english[key];
}
