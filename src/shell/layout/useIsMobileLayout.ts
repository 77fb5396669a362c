import { useSyncExternalStore } from 'react';

const narrowWindow = matchMedia('(max-width: 768px)');

/** Returns whether the window is too narrow for a sidebar beside the page. */
export function useIsMobileLayout(): boolean {
  return useSyncExternalStore(subscribe, () => narrowWindow.matches);
}

function subscribe(onChange: () => void): () => void {
  narrowWindow.addEventListener('change', onChange);
  return () => narrowWindow.removeEventListener('change', onChange);
}
