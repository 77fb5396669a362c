import { readDeviceStorage, writeDeviceStorage } from '../device/deviceStorage';
import type { AppSettings } from './appSettings';

type ThemeSetting = AppSettings['theme'];

const LAST_THEME_KEY = 'quorvanel:last-theme';

export function showTheme(theme: ThemeSetting): void {
  globalThis.document?.documentElement.setAttribute('data-theme', theme === 'system' ? systemTheme() : theme);
  writeDeviceStorage(LAST_THEME_KEY, theme);
}

/**
 * Shows the theme of the last run until the settings are loaded. Otherwise a dark window would start with a white
 * flash.
 */
export function showLastTheme(): void {
  const theme = readDeviceStorage(LAST_THEME_KEY);
  showTheme(theme === 'light' || theme === 'dark' ? theme : 'system');
}

/** Calls `onChange` whenever the operating system switches between light and dark. */
export function watchSystemTheme(onChange: () => void): void {
  darkSchemeQuery()?.addEventListener('change', onChange);
}

function systemTheme(): 'dark' | 'light' {
  return darkSchemeQuery()?.matches ? 'dark' : 'light';
}

function darkSchemeQuery(): MediaQueryList | undefined {
  return globalThis.window?.matchMedia?.('(prefers-color-scheme: dark)');
}
