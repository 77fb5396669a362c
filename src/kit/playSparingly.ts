/** So few pictures are enough for a text that fades or enters. */
const PICTURE_MS = 100;

/**
 * Plays what has begun to move in an element with 10 pictures a second. The browser would draw 60, which for a text that
 * changes minute after minute takes more of the processor than all the rest of the page.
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
