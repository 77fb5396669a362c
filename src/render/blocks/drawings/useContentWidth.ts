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
        // Long names make a drawing wider than requested, and the element with it. The next drawing would be even wider.
        const isFromDrawing = newWidth === Math.floor(Number(element.querySelector('svg')?.getAttribute('width')));
        if (newWidth > 0 && !isFromDrawing) timer = window.setTimeout(setWidth, RESIZE_PAUSE_MS, newWidth);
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
