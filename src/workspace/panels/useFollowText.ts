import { useLayoutEffect, useRef } from 'react';
import { type EndFollower, followEnd } from '../conversation/followEnd';

/**
 * Keeps the end of a growing text visible until the user scrolls up. Returns the `ref` for the element that scrolls.
 */
export function useFollowText(text: string, isGrowing: boolean) {
  const ref = useRef<HTMLDivElement>(null);
  const follower = useRef<EndFollower>(null);

  useLayoutEffect(() => {
    if (!ref.current) return;
    const end = followEnd(ref.current, () => {});
    follower.current = end;
    return () => end.dispose();
  }, []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each change of the text moves its end
  useLayoutEffect(() => {
    if (isGrowing) follower.current?.keepEnd();
  }, [text, isGrowing]);
  return ref;
}
