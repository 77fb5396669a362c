/** Messages are rendered up to this distance from the view. That is several pages of fast scrolling. */
const READY_PX = 6000;
/** The most that is added above and below at a time, so that no frame takes long. */
const STEP_PX = 3000;

/** From `start` up to, but not including, `end`. */
export interface MessageRange {
  start: number;
  end: number;
}

/**
 * Returns the messages to render next. `heights` are those of all messages in px, and `view` is the visible part of
 * their total height.
 */
export function chooseNearMessages(
  heights: readonly number[],
  view: { top: number; bottom: number },
  rendered: MessageRange,
): MessageRange {
  const tops = [0];
  for (const height of heights) tops.push((tops.at(-1) ?? 0) + height);
  const renderedTop = tops[rendered.start] ?? 0;
  const renderedBottom = tops[rendered.end] ?? 0;
  // After a jump, begins again around the view.
  const isVisible = renderedTop < view.bottom && renderedBottom > view.top;
  const top = Math.max(view.top - READY_PX, (isVisible ? renderedTop : view.top) - STEP_PX);
  const bottom = Math.min(view.bottom + READY_PX, (isVisible ? renderedBottom : view.bottom) + STEP_PX);
  const end = tops.findIndex((it) => it >= bottom);
  return {
    start: Math.max(
      0,
      tops.findLastIndex((it) => it <= top),
    ),
    end: end < 0 ? heights.length : end,
  };
}
