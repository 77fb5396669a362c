import { useEffect, useEffectEvent } from 'react';

/** Calls the handlers for events that other parts of the app dispatch on the window. */
export function useWindowEvents(handlers: Record<string, (event: CustomEvent) => unknown>): void {
  const handle = useEffectEvent((event: Event) => void handlers[event.type]?.(event as CustomEvent));
  const names = Object.keys(handlers).join(' ');
  useEffect(() => {
    const listening = new AbortController();
    for (const name of names.split(' ')) window.addEventListener(name, handle, { signal: listening.signal });
    return () => listening.abort();
  }, [names]);
}
