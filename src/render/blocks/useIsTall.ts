import { useCallback, useState } from 'react';

/** Whether the element with the returned ref is at least so many px high. The last answer outlives the element. */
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
