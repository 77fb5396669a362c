import { type MouseEvent, type PointerEvent, type RefObject, useCallback, useEffect, useRef, useState } from 'react';
import { isOnPicture } from './isOnPicture';

/** So long after he has appeared, a pointer that is on him was there before him. */
const ARRIVAL_MS = 1000;

/** Whether the pointer is on the mascot. The transparent corners of his stage are none of him. */
export function useMascotPointer(stage: RefObject<HTMLElement | null>) {
  const [isOnMascot, setIsOnMascot] = useState(false);
  /** The window moves under a pointer that rests. So it counts only when its place on the screen is a new one. */
  const last = useRef({ place: '', isOnMascot: false });

  const appearedAt = useRef(performance.now());

  useEffect(() => {
    const note = () => {
      appearedAt.current = performance.now();
    };
    document.addEventListener('visibilitychange', note);
    return () => document.removeEventListener('visibilitychange', note);
  }, []);

  /** Until the pointer moves again, it is not on him. */
  const ignorePointer = useCallback(() => {
    last.current.isOnMascot = false;
    setIsOnMascot(false);
  }, []);

  function hits(event: MouseEvent): boolean {
    const { current } = stage;
    return current?.contains(event.target as Node) === true && isOnPicture(current, event);
  }

  function follow(event: PointerEvent): void {
    if (event.buttons > 0) return;
    const place = `${event.screenX},${event.screenY}`;
    if (place !== last.current.place) {
      const hasArrived = performance.now() - appearedAt.current > ARRIVAL_MS;
      last.current = { place, isOnMascot: hasArrived && hits(event) };
    }
    setIsOnMascot(last.current.isOnMascot);
  }

  return {
    isOnMascot,
    ignorePointer,
    hits,
    /** For the element that fills the window. */
    areaProps: {
      onPointerEnter: follow,
      onPointerMove: follow,
      onPointerLeave: () => setIsOnMascot(false),
    },
  };
}
