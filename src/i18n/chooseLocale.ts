import { writeDeviceStorage } from '../foundation/device/deviceStorage';
import { setLocale } from './localeStore';

/** "true" while the user wants the language of the system. */
export const LOCALE_AUTO_STORAGE_KEY = 'quorvanel-locale-auto';

/** For every menu of languages, so that the settings know how the language was chosen. */
export function chooseLocale(code: string, followsSystem = false): void {
  writeDeviceStorage(LOCALE_AUTO_STORAGE_KEY, String(followsSystem));
  setLocale(code);
}
