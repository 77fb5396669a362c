import { useEffect, useEffectEvent } from 'react';

/** Other parts of the window reach a component by events. */
export function useWindowEvents(handlers: Record<string, (event: CustomEvent) => unknown>): void {
  const handle = useEffectEvent((event: Event) => void handlers[event.type]?.(event as CustomEvent));
  const names = Object.keys(handlers).join(' ');
  useEffect(() => {
    const listening = new AbortController();
    for (const name of names.split(' ')) window.addEventListener(name, handle, { signal: listening.signal });
    return () => listening.abort();
  }, [names]);
}
