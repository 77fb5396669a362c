import { EN_TRANSLATIONS } from './en/catalogue';

/** Texts by key. A key that a language lacks shows its English text. */
export type Catalogue = Readonly<Record<string, string>>;

const catalogues = new Map<string, Catalogue>([['en', EN_TRANSLATIONS]]);

/** Adds a language, or replaces the whole catalogue of one that is there. Nobody renders again because of it. */
export function registerLocale(code: string, catalogue: Catalogue): void {
  catalogues.set(code, catalogue);
}

export function getRegisteredLocales(): string[] {
  return [...catalogues.keys()];
}

export function findText(code: string, key: string): string | undefined {
  return textIn(catalogues.get(code), key) ?? textIn(EN_TRANSLATIONS, key);
}

function textIn(catalogue: Catalogue | undefined, key: string): string | undefined {
  return catalogue && Object.hasOwn(catalogue, key) ? catalogue[key] : undefined;
}
