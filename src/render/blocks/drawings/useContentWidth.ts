import { useCallback, useState } from 'react';

const RESIZE_PAUSE_MS = 100;

/** Returns the width inside the element with the returned ref, or null until it is known. */
export function useContentWidth(isNeeded: boolean) {
  const [width, setWidth] = useState<number | null>(null);
  const observe = useCallback(
    (element: HTMLElement | null) => {
      if (!element || !isNeeded) return;
      let timer: number | undefined;
      const observer = new ResizeObserver(([entry]) => {
        const newWidth = Math.floor(entry?.contentRect.width ?? 0);
        clearTimeout(timer);
        if (newWidth > 0) timer = window.setTimeout(setWidth, RESIZE_PAUSE_MS, newWidth);
      });
      observer.observe(element);
      return () => {
        clearTimeout(timer);
        observer.disconnect();
      };
    },
    [isNeeded],
  );
  return [width, observe] as const;
}
