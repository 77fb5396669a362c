import { useEffect, useRef } from 'react';

/** Other parts of the window reach a component by events. The names must not change while it is there. */
export function useWindowEvents(handlers: Record<string, (event: CustomEvent) => unknown>): void {
  const latest = useRef(handlers);
  useEffect(() => {
    latest.current = handlers;
  });
  useEffect(() => {
    const listen = (event: Event) => void latest.current[event.type]?.(event as CustomEvent);
    const names = Object.keys(latest.current);
    for (const name of names) window.addEventListener(name, listen);
    return () => {
      for (const name of names) window.removeEventListener(name, listen);
    };
  }, []);
}
