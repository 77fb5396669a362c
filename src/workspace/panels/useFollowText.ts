import { useLayoutEffect, useRef, type WheelEvent } from 'react';

/** Scrolled so near to its end, the view follows the text again. */
const END_DISTANCE_PX = 60;

/** Keeps the end of a growing text in view until the reader scrolls up. */
export function useFollowText(text: string, isGrowing: boolean) {
  const ref = useRef<HTMLDivElement>(null);
  const isHeld = useRef(false);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each change of the text moves its end
  useLayoutEffect(() => {
    if (isGrowing && !isHeld.current && ref.current) ref.current.scrollTop = ref.current.scrollHeight;
  }, [text, isGrowing]);

  function onWheel({ deltaY, currentTarget }: WheelEvent<HTMLDivElement>) {
    if (deltaY < 0) isHeld.current = true;
    if (deltaY <= 0) return;
    // The view moves only after the event.
    requestAnimationFrame(() => {
      const { scrollHeight, scrollTop, clientHeight } = currentTarget;
      if (currentTarget.isConnected && scrollHeight - scrollTop - clientHeight < END_DISTANCE_PX)
        isHeld.current = false;
    });
  }
  return { ref, onWheel };
}
