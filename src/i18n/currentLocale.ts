import { detectSystemLocale } from '../../common/locales';
import { readDeviceStorage, writeDeviceStorage } from '../foundation/device/deviceStorage';
import { getRegisteredLocales } from './catalogues';

const STORAGE_KEY = 'quorvanel-locale';

let current = chooseStartLocale();
showInDocument();

export function readCurrentLocale(): string {
  return current;
}

/** Makes a code current and remembers it. Only `setLocale` calls this, since it also tells the views. */
export function writeCurrentLocale(code: string): void {
  current = code;
  showInDocument();
  writeDeviceStorage(STORAGE_KEY, code);
}

/** The language of the last choice, as long as we have it, or else that of the system. */
export function chooseStartLocale(): string {
  const stored = readDeviceStorage(STORAGE_KEY);
  return stored && getRegisteredLocales().includes(stored) ? stored : detectSystemLocale();
}

function showInDocument(): void {
  if (typeof document !== 'undefined') document.documentElement.lang = current;
}
