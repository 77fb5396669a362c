/** The reader counts as being at the end while it is nearer than this. */
const STREAM_NEAR_BOTTOM_PX = 80;
/** From here on the way back to the end is worth showing: a button, and a glide in place of a jump. */
const SCROLL_BUTTON_THRESHOLD_PX = 300;
/** What stays in sight from one page to the next, besides what lies under the header and the composer. */
const PAGE_OVERLAP_PX = 260;

export interface EndFollower {
  /** Goes to the end and stays there; from far away it glides. */
  showEnd(): void;
  /** One page up or down. */
  scrollPage(direction: -1 | 1): void;
  /** After something has changed its size: back to the end, if that is where the reader was. */
  keepEnd(): void;
  /** After something has grown that is not followed: a reader who is left behind is no longer at the end. */
  letGrow(): void;
  isFarFromEnd(): boolean;
  dispose(): void;
}

/**
 * Keeps the end of a scrolling element in sight while its content grows, until the reader scrolls up.
 * `onReaderScroll` is not called for movement of its own.
 */
export function followEnd(stream: HTMLElement, onReaderScroll: () => void): EndFollower {
  let isFollowing = true;
  let lastTop = 0;
  let glideFrame = 0;
  let hasPressed = false;

  const end = () => stream.scrollHeight - stream.clientHeight;
  const distance = () => end() - stream.scrollTop;

  function jumpToEnd() {
    stream.scrollTop = end();
    lastTop = stream.scrollTop;
  }

  function leaveEnd() {
    isFollowing = false;
    cancelAnimationFrame(glideFrame);
    glideFrame = 0;
  }

  function onScroll() {
    // We only ever scroll down, and content that shrinks ends up exactly at its end: the rest is the reader.
    const movedUp = stream.scrollTop < lastTop && distance() > 1;
    lastTop = stream.scrollTop;
    if (movedUp) leaveEnd();
    else if (distance() < STREAM_NEAR_BOTTOM_PX) isFollowing = true;
    if (!glideFrame) onReaderScroll();
  }

  /** Comes before its scroll event, in time to win against text that arrives in the same frame. */
  function onWheel({ deltaY }: WheelEvent) {
    if (deltaY < 0 && stream.scrollTop > 0) leaveEnd();
  }

  function letGrow() {
    hasPressed = false;
    isFollowing &&= distance() < STREAM_NEAR_BOTTOM_PX;
  }

  /** Some buttons answer before they are released. A press on the text itself opens nothing. */
  function onPress({ target }: Event) {
    if (target instanceof Element && target.closest('button')) hasPressed = true;
  }

  function glide() {
    const from = stream.scrollTop;
    const durationMs = Math.min(600, 420 + distance() * 0.02);
    let startedAt: number | undefined;
    const step = (now: number) => {
      startedAt ??= now;
      const progress = Math.min(1, (now - startedAt) / durationMs);
      stream.scrollTop = from + (end() - from) * (1 - (1 - progress) ** 3);
      glideFrame = progress < 1 ? requestAnimationFrame(step) : 0;
    };
    glideFrame = requestAnimationFrame(step);
  }

  stream.addEventListener('scroll', onScroll, { passive: true });
  stream.addEventListener('wheel', onWheel, { passive: true });
  stream.addEventListener('mousedown', onPress, true);
  stream.addEventListener('click', onPress, true);

  return {
    showEnd() {
      isFollowing = true;
      hasPressed = false;
      if (glideFrame) return;
      // A reply that is written anew has taken the place of a longer one, and the text under the reader is gone.
      const hasLostText = stream.scrollTop < lastTop;
      if (!hasLostText && distance() > SCROLL_BUTTON_THRESHOLD_PX && !prefersReducedMotion()) glide();
      else jumpToEnd();
    },
    scrollPage(direction) {
      // Before the scrolling begins, or text that arrives first would end it.
      if (direction < 0) leaveEnd();
      const top = direction * (stream.clientHeight - PAGE_OVERLAP_PX);
      stream.scrollBy({ top, behavior: prefersReducedMotion() ? 'instant' : 'smooth' });
    },
    keepEnd() {
      // What the reader opens or has selected stays where it is, even when that pushes the end out of sight.
      if (hasPressed || holdsSelection(stream)) letGrow();
      else if (isFollowing && !glideFrame) jumpToEnd();
    },
    letGrow,
    isFarFromEnd: () => distance() > SCROLL_BUTTON_THRESHOLD_PX,
    dispose() {
      leaveEnd();
      stream.removeEventListener('scroll', onScroll);
      stream.removeEventListener('wheel', onWheel);
      stream.removeEventListener('mousedown', onPress, true);
      stream.removeEventListener('click', onPress, true);
    },
  };
}

/** Selected text must not run away from the pointer, nor when a press takes the selection back. */
function holdsSelection(element: HTMLElement): boolean {
  const selection = window.getSelection();
  return selection?.isCollapsed === false && element.contains(selection.anchorNode);
}

function prefersReducedMotion(): boolean {
  return matchMedia('(prefers-reduced-motion: reduce)').matches;
}
