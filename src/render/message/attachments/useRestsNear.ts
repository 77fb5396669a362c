import { type RefObject, useEffect, useRef, useState } from 'react';

const NEAR_PX = 1000;
/** Fast scrolling passes an element in less time. */
const REST_MS = 80;

/** Returns true once the element has been near the visible area for a moment. */
export function useRestsNear<T extends Element>(): [RefObject<T | null>, boolean] {
  const element = useRef<T>(null);
  const [hasRested, setHasRested] = useState(false);
  useEffect(() => {
    if (!element.current) return;
    let timer: number | undefined;
    const margin = `${NEAR_PX}px`;
    const observer = new IntersectionObserver(
      (entries) => {
        window.clearTimeout(timer);
        if (entries.at(-1)?.isIntersecting) timer = window.setTimeout(() => setHasRested(true), REST_MS);
      },
      { rootMargin: margin, scrollMargin: margin },
    );
    observer.observe(element.current);
    return () => {
      window.clearTimeout(timer);
      observer.disconnect();
    };
  }, []);
  return [element, hasRested];
}
