import { detectSystemLocale } from '../../common/locales';
import { readDeviceStorage, writeDeviceStorage } from '../foundation/device/deviceStorage';
import { getRegisteredLocales } from './catalogues';

const STORAGE_KEY = 'quorvanel-locale';

let current = chooseStartLocale();
showInDocument();

export function readCurrentLocale(): string {
  return current;
}

/** Sets and stores the current language. Only `setLocale` may call this, because it also updates the views. */
export function writeCurrentLocale(code: string): void {
  current = code;
  showInDocument();
  writeDeviceStorage(STORAGE_KEY, code);
}

/** Returns the language of the last choice if this build has it, otherwise that of the system. */
export function chooseStartLocale(): string {
  const stored = readDeviceStorage(STORAGE_KEY);
  return stored && getRegisteredLocales().includes(stored) ? stored : detectSystemLocale();
}

function showInDocument(): void {
  if (typeof document !== 'undefined') document.documentElement.lang = current;
}
