import { useCallback, useState } from 'react';

/**
 * Returns whether the element with the returned ref is at least `minHeight` px high. Keeps the last value when the
 * element is removed.
 */
export function useIsTall(minHeight: number) {
  const [isTall, setIsTall] = useState(false);
  const observe = useCallback(
    (element: HTMLElement | null) => {
      if (!element) return;
      const observer = new ResizeObserver(() => setIsTall(element.offsetHeight >= minHeight));
      observer.observe(element);
      return () => observer.disconnect();
    },
    [minHeight],
  );
  return [isTall, observe] as const;
}
