import type { TranslationKey } from './en/catalogue';

/** The keys below a family or group, such as 'notes' or 'messages.prototype'. */
export type KeysUnder<Prefix extends string> = Extract<TranslationKey, `${Prefix}.${string}`>;

/** No text is one. The compiler shows its name beside the key that shouldn't be there. */
interface UnknownOrLeftToEnglish {
  readonly isUnknownOrLeftToEnglish: true;
}

/**
 * Checks the texts of a language: those that it leaves to English are named, and all others are there. A gap without a
 * name, a name without a gap and an unknown key do not compile.
 */
export function defineCatalogue<LeftToEnglish extends TranslationKey>() {
  type OwnKey = Exclude<TranslationKey, LeftToEnglish>;
  return <Texts extends Record<OwnKey, string>>(
    texts: Texts & Record<Exclude<keyof Texts, OwnKey>, UnknownOrLeftToEnglish>,
  ): Record<OwnKey, string> => texts;
}
