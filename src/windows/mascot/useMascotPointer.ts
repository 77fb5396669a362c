import { type MouseEvent, type PointerEvent, type RefObject, useCallback, useEffect, useRef, useState } from 'react';
import { isOnPicture } from './isOnPicture';

/** For this long after the mascot appears, a pointer on it is ignored, because it was already there. */
const ARRIVAL_MS = 1000;

/** Returns whether the pointer is on the mascot. The transparent corners of its square don't count. */
export function useMascotPointer(stage: RefObject<HTMLElement | null>) {
  const [isOnMascot, setIsOnMascot] = useState(false);
  /** The window may move under a resting pointer, so only a new position on the screen counts. */
  const last = useRef({ place: '', isOnMascot: false });

  const appearedAt = useRef(performance.now());

  useEffect(() => {
    const note = () => {
      appearedAt.current = performance.now();
    };
    document.addEventListener('visibilitychange', note);
    return () => document.removeEventListener('visibilitychange', note);
  }, []);

  /** Treats the pointer as beside the mascot until it moves again. */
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
    const place = placeOf(event);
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
      onPointerLeave(event: PointerEvent) {
        // When the window changes its size, the browser may report that a resting pointer has left.
        if (placeOf(event) !== last.current.place) setIsOnMascot(false);
      },
    },
  };
}

function placeOf({ screenX, screenY }: PointerEvent): string {
  return `${screenX},${screenY}`;
}
