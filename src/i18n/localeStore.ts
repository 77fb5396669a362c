import { useSyncExternalStore } from 'react';
import { getRegisteredLocales } from './catalogues';
import { readCurrentLocale, writeCurrentLocale } from './currentLocale';
import { t } from './translate';

const subscribers = new Set<() => void>();

/** For components: `t`, and the current language, whose change makes them render again. */
export function useLocale() {
  const locale = useSyncExternalStore(subscribe, getLocale);
  return { t, locale };
}

export function getLocale(): string {
  return readCurrentLocale();
}

export function setLocale(code: string): void {
  const isKnown = getRegisteredLocales().includes(code);
  if (!isKnown) console.warn(`[i18n] Locale "${code}" not found, falling back to "en"`);
  writeCurrentLocale(isKnown ? code : 'en');
  for (const onChange of subscribers) onChange();
}

function subscribe(onChange: () => void): () => void {
  subscribers.add(onChange);
  return () => subscribers.delete(onChange);
}
