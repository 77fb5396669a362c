import { useSyncExternalStore } from 'react';

/** Returns whether the dark theme is active, for drawings that can't take their colours from the stylesheet. */
export function useIsDarkTheme(): boolean {
  return useSyncExternalStore(watchTheme, () => document.documentElement.dataset.theme === 'dark');
}

function watchTheme(onChange: () => void): () => void {
  const observer = new MutationObserver(onChange);
  observer.observe(document.documentElement, { attributeFilter: ['data-theme'] });
  return () => observer.disconnect();
}
