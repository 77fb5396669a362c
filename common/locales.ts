/** The interface languages in menu order. A system language gets the first match in this order, too. */
export const SUPPORTED_LOCALES = [
  { code: 'en', englishName: 'English', nativeName: 'English', bcp47: 'en-US' },
  { code: 'zh-CN', englishName: 'Simplified Chinese', nativeName: '简体中文', bcp47: 'zh-Hans-CN' },
  { code: 'zh-TW', englishName: 'Traditional Chinese', nativeName: '繁體中文', bcp47: 'zh-Hant-TW' },
  { code: 'ja', englishName: 'Japanese', nativeName: '日本語', bcp47: 'ja-JP' },
  { code: 'ko', englishName: 'Korean', nativeName: '한국어', bcp47: 'ko-KR' },
  { code: 'ru', englishName: 'Russian', nativeName: 'Русский', bcp47: 'ru-RU' },
  { code: 'fr', englishName: 'French', nativeName: 'Français', bcp47: 'fr-FR' },
  { code: 'de', englishName: 'German', nativeName: 'Deutsch', bcp47: 'de-DE' },
  { code: 'es', englishName: 'Spanish', nativeName: 'Español', bcp47: 'es-ES' },
] as const;

export type LocaleInfo = (typeof SUPPORTED_LOCALES)[number];

export function getLocaleInfo(code: string): LocaleInfo | undefined {
  return SUPPORTED_LOCALES.find((locale) => locale.code === code);
}

/** Returns the first of the system's preferred languages that the app supports, or English. */
export function detectSystemLocale(): string {
  if (typeof document === 'undefined') return 'en';
  for (const tag of navigator.languages) {
    const primary = tag.split('-')[0];
    const match =
      getLocaleInfo(tag) ?? SUPPORTED_LOCALES.find(({ code }) => code === primary || code.startsWith(`${primary}-`));
    if (match) return match.code;
  }
  return 'en';
}
