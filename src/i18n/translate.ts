import { findText } from './catalogues';
import { readCurrentLocale } from './currentLocale';
import type { EN_TRANSLATIONS, TranslationKey } from './en/catalogue';

type EnglishTexts = typeof EN_TRANSLATIONS;

type PlaceholdersOf<Text> = Text extends `${string}{${infer Name}}${infer Rest}` ? Name | PlaceholdersOf<Rest> : never;

/** The keys whose texts need no parameters: the type for tables of labels. */
export type LabelKey = {
  [Key in TranslationKey]: EnglishTexts[Key] extends `${string}{${string}}${string}` ? never : Key;
}[TranslationKey];

export type TranslationParams = Readonly<Record<string, string | number>>;

/** Returns the text of a key in the current language. A wrong key or a missing parameter doesn't compile. */
export function t(key: LabelKey): string;
export function t<Key extends TranslationKey>(
  key: Key,
  params: Readonly<Record<PlaceholdersOf<EnglishTexts[Key]>, string | number>> & { readonly count?: string | number },
): string;
export function t(key: TranslationKey, params?: TranslationParams): string {
  return translate(key, params);
}

/**
 * `t` for keys that are built from data, such as a model id or a connector id.
 * Returns the key itself if it has no text.
 */
export function translate(key: string, params: TranslationParams = {}): string {
  const found = findText(readCurrentLocale(), key);
  if (!found) return key;
  let text = pluralForm(found.text, params, found.language);
  for (const [name, value] of Object.entries(params)) {
    text = text.replaceAll(`{${name}}`, () => String(value));
  }
  return text;
}

/**
 * Returns the plural form for a number, by the rules of the language. Forms are separated by " | ": one, few, and last
 * all others. The number is the parameter `count`, or else the first one that the text names.
 */
function pluralForm(text: string, params: TranslationParams, language: string): string {
  const forms = text.split(' | ');
  if (forms.length === 1) return text;
  const number = params.count ?? params[/\{(\w+)\}/.exec(text)?.[1] ?? ''];
  // A number that is already formatted, such as the German "1.000", counts as large.
  const count = /^\d+$/.test(String(number)) ? Number(number) : Number.NaN;
  const index = ['one', 'few'].indexOf(new Intl.PluralRules(language).select(count));
  return forms[index >= 0 && index < forms.length ? index : forms.length - 1] ?? text;
}
