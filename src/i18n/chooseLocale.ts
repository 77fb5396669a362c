import { writeDeviceStorage } from '../foundation/device/deviceStorage';
import { setLocale } from './localeStore';

/** "true" if the user wants the language of the system. */
export const LOCALE_AUTO_STORAGE_KEY = 'quorvanel-locale-auto';

/** Call this from every language menu. It also stores how the language was chosen, for the settings. */
export function chooseLocale(code: string, followsSystem = false): void {
  writeDeviceStorage(LOCALE_AUTO_STORAGE_KEY, String(followsSystem));
  setLocale(code);
}
