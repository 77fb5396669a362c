import { getRegisteredLocales } from './catalogues';
import { detectSystemLocale } from './locales';

const STORAGE_KEY = 'quorvanel-locale';

let current = storedLocale() ?? detectSystemLocale();
showInDocument();

export function readCurrentLocale(): string {
  return current;
}

/** Makes a code current and remembers it. Views hear of it only through `setLocale`. */
export function writeCurrentLocale(code: string): void {
  current = code;
  showInDocument();
  try {
    localStorage.setItem(STORAGE_KEY, code);
  } catch {
    // Without storage the language still holds for this page.
  }
}

function storedLocale(): string | undefined {
  try {
    const code = localStorage.getItem(STORAGE_KEY);
    return getRegisteredLocales().find((registered) => registered === code);
  } catch {
    return undefined;
  }
}

function showInDocument(): void {
  if (typeof document !== 'undefined') document.documentElement.lang = current;
}
