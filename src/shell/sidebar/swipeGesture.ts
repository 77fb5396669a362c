import type { AreaDirection } from './sidebarAreas';

// In px, except for the ratios.
const AXIS_LOCK = 16;
const HORIZONTAL_RATIO = 1.2;
const VERTICAL_RATIO = 1.25;
const VERTICAL_FALLBACK = 24;
const TRAVEL = 40;

const MAX_GAP_MS = 180;

/** The value of `WheelEvent.DOM_DELTA_PIXEL`. A mouse wheel may count in lines instead. */
const DELTA_IN_PIXELS = 0;

/** The movement of two fingers on the trackpad since they touched it. */
export interface SwipeGestureState {
  axis: 'undetermined' | 'horizontal' | 'vertical';
  absoluteX: number;
  absoluteY: number;
  travelX: number;
  /** Whether the swipe has already changed the area. One swipe moves by one area. */
  latched: boolean;
  lastTimestampMs: number | null;
}

export interface WheelSample {
  deltaX: number;
  deltaY: number;
  deltaMode: number;
  timestampMs: number;
}

interface SwipeStep {
  state: SwipeGestureState;
  /** The sample belongs to a swipe, and must not scroll the page. */
  capture: boolean;
  direction: AreaDirection | null;
}

export function newSwipeGesture(): SwipeGestureState {
  return { axis: 'undetermined', absoluteX: 0, absoluteY: 0, travelX: 0, latched: false, lastTimestampMs: null };
}

export function advanceSwipeGesture(previous: SwipeGestureState, sample: WheelSample): SwipeStep {
  const { deltaX, deltaY, deltaMode, timestampMs } = sample;
  if (deltaMode !== DELTA_IN_PIXELS || ![deltaX, deltaY, timestampMs].every(Number.isFinite)) {
    return { state: previous, capture: false, direction: null };
  }
  const gap = previous.lastTimestampMs === null ? Number.POSITIVE_INFINITY : timestampMs - previous.lastTimestampMs;
  const start = gap >= 0 && gap <= MAX_GAP_MS ? previous : newSwipeGesture();
  const state: SwipeGestureState = {
    ...start,
    absoluteX: start.absoluteX + Math.abs(deltaX),
    absoluteY: start.absoluteY + Math.abs(deltaY),
    travelX: start.travelX + deltaX,
    lastTimestampMs: timestampMs,
  };
  state.axis = axisOf(state);

  const isHorizontal = state.axis === 'horizontal';
  if (!isHorizontal || state.latched || Math.abs(state.travelX) < TRAVEL) {
    return { state, capture: isHorizontal, direction: null };
  }
  return { state: { ...state, latched: true }, capture: true, direction: state.travelX > 0 ? 'next' : 'previous' };
}

/**
 * Returns the direction of the gesture. In doubt this is vertical scrolling, which can also replace a horizontal swipe
 * until that has changed the area.
 */
function axisOf({ axis, absoluteX, absoluteY, latched }: SwipeGestureState): SwipeGestureState['axis'] {
  const isVertical = absoluteY >= AXIS_LOCK && absoluteY >= VERTICAL_RATIO * absoluteX;
  if (axis === 'vertical' || (axis === 'horizontal' && (latched || !isVertical))) return axis;
  if (axis === 'undetermined') {
    if (absoluteX >= AXIS_LOCK && absoluteX >= HORIZONTAL_RATIO * absoluteY) return 'horizontal';
    if (!isVertical && Math.max(absoluteX, absoluteY) < VERTICAL_FALLBACK) return 'undetermined';
  }
  return 'vertical';
}
