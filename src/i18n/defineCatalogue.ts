import type { TranslationKey } from './en/catalogue';

/** The keys below a family or group, such as 'notes' or 'messages.prototype'. */
export type KeysUnder<Prefix extends string> = Extract<TranslationKey, `${Prefix}.${string}`>;

/** No string has this type. The compiler shows its name at a key that must not be there. */
interface UnknownOrLeftToEnglish {
  readonly isUnknownOrLeftToEnglish: true;
}

/**
 * Checks the texts of a language at compile time: `LeftToEnglish` has to name exactly the keys that are missing, and
 * unknown keys don't compile.
 */
export function defineCatalogue<LeftToEnglish extends TranslationKey>() {
  type OwnKey = Exclude<TranslationKey, LeftToEnglish>;
  return <Texts extends Record<OwnKey, string>>(
    texts: Texts & Record<Exclude<keyof Texts, OwnKey>, UnknownOrLeftToEnglish>,
  ): Record<OwnKey, string> => texts;
}
