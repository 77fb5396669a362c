/*
 * Animates the scroll position of a truncated title, frame by frame. `start` begins with `stop`,
 * so at most one animation runs, and the cleanup of the effect stops it when the title changes or
 * the component unmounts.
 */
import { type RefObject, useEffect, useRef } from 'react';

const START_DELAY_MS = 420;
const SPEED_PX_PER_S = 24;
const REVEALING_CLASS = 'is-revealing';

export function overflowOf(element: Element): number {
  return element.scrollWidth - element.clientWidth;
}

/** Scrolls a truncated title slowly to its end, and back to its beginning when stopped. */
export function useTitleReveal(element: RefObject<HTMLElement | null>, title: string) {
  const frame = useRef(0);

  function stop() {
    cancelAnimationFrame(frame.current);
    element.current?.classList.remove(REVEALING_CLASS);
    element.current?.scrollTo({ left: 0 });
  }

  function start() {
    stop();
    const text = element.current;
    const overflow = text ? overflowOf(text) : 0;
    // A difference of 1 px can come from rounding and is not worth a reveal.
    if (!text || overflow <= 1) return;
    // In text from right to left, `scrollLeft` is negative.
    const toEnd = getComputedStyle(text).direction === 'rtl' ? -1 : 1;
    if (matchMedia('(prefers-reduced-motion: reduce)').matches) {
      text.classList.add(REVEALING_CLASS);
      text.scrollLeft = overflow * toEnd;
      return;
    }
    let startTime: number | undefined;
    const step = (time: number) => {
      // The first frame sets the clock, and movement begins 420 ms later.
      startTime ??= time + START_DELAY_MS;
      if (time >= startTime) {
        text.classList.add(REVEALING_CLASS);
        // An overflow of 48 px takes 2 seconds at 24 px per second.
        text.scrollLeft = Math.min(overflow, ((time - startTime) / 1000) * SPEED_PX_PER_S) * toEnd;
      }
      // Stops within 1 px of the end, as the browser may round `scrollLeft`.
      if (Math.abs(text.scrollLeft) < overflow - 1) frame.current = requestAnimationFrame(step);
    };
    frame.current = requestAnimationFrame(step);
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: another title starts over
  useEffect(() => stop, [title]);

  return { start, stop };
}
