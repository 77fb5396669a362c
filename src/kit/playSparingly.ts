/** So few pictures are enough for a text that fades or enters. */
const PICTURE_MS = 70;

/**
 * Plays what has begun to move in an element with about 14 pictures a second. By itself, the browser draws 60, which
 * for a text that changes by itself, minute after minute, takes more of the processor than everything else.
 */
export function playSparingly(element: Element): void {
  for (const animation of element.getAnimations()) {
    if (animation.playState !== 'running') continue;
    animation.pause();
    const endMs = Number(animation.effect?.getComputedTiming().endTime ?? 0);
    const timer = setInterval(() => {
      // It was replaced, or its element has gone. A new time would begin it again.
      if (animation.playState === 'idle') return clearInterval(timer);
      const nextMs = Number(animation.currentTime) + PICTURE_MS;
      if (nextMs < endMs) {
        animation.currentTime = nextMs;
      } else {
        clearInterval(timer);
        animation.finish();
      }
    }, PICTURE_MS);
  }
}
