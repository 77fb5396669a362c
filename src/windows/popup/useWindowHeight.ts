import { type RefObject, useEffectEvent, useLayoutEffect, useRef } from 'react';

/**
 * Calls `resize` with the height of an element whenever it changes, so that the window can be as high as its content.
 */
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

  // Also measured after each render: a hidden window draws nothing, so its ResizeObserver isn't called.
  useLayoutEffect(() => measure());
  useLayoutEffect(() => {
    const observer = new ResizeObserver(() => measure());
    if (content.current) observer.observe(content.current);
    return () => observer.disconnect();
  }, []);
  return content;
}
