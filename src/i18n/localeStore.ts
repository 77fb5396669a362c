import { useSyncExternalStore } from 'react';
import { getRegisteredLocales, loadCatalogue } from './catalogues';
import { readCurrentLocale, writeCurrentLocale } from './currentLocale';
import { t } from './translate';

const subscribers = new Set<() => void>();
let lastChoice = '';

/** For components: returns `t` and the current language, and renders again when the language changes. */
export function useLocale() {
  const locale = useSyncExternalStore(subscribe, getLocale);
  return { t, locale };
}

export function getLocale(): string {
  return readCurrentLocale();
}

/** Changes the language at once if its texts are loaded, otherwise after loading them. */
export async function setLocale(code: string): Promise<void> {
  const isKnown = getRegisteredLocales().includes(code);
  if (!isKnown) console.warn(`[i18n] Locale "${code}" not found, falling back to "en"`);
  const choice = isKnown ? code : 'en';
  lastChoice = choice;
  const loading = loadCatalogue(choice);
  if (loading) await loading;
  // Another language was chosen while this one was loading.
  if (lastChoice !== choice) return;
  writeCurrentLocale(choice);
  for (const onChange of subscribers) onChange();
}

function subscribe(onChange: () => void): () => void {
  subscribers.add(onChange);
  return () => subscribers.delete(onChange);
}
