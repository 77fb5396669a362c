import { type RefObject, useEffectEvent, useLayoutEffect, useRef } from 'react';

/** Calls back with the height of an element whenever it changes, so that the window can be as high as its content. */
export function useWindowHeight<Content extends HTMLElement>(
  resize: (heightPx: number) => void,
): RefObject<Content | null> {
  const content = useRef<Content>(null);
  const lastHeight = useRef(0);
  const measure = useEffectEvent(() => {
    const height = Math.ceil(content.current?.getBoundingClientRect().height ?? 0);
    if (height === lastHeight.current) return;
    lastHeight.current = height;
    resize(height);
  });

  // A hidden window draws nothing, and what is not drawn is not observed.
  useLayoutEffect(() => measure());
  useLayoutEffect(() => {
    const observer = new ResizeObserver(() => measure());
    if (content.current) observer.observe(content.current);
    return () => observer.disconnect();
  }, []);
  return content;
}
