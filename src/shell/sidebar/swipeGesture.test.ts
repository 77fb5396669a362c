/*
 * Feeds series of wheel samples through the swipe state machine and compares the capture flag and
 * the direction after each sample.
 */
import { expect, test } from 'vitest';
import { advanceSwipeGesture, newSwipeGesture, type WheelSample } from './swipeGesture';

const move = (deltaX: number, deltaY: number, more: Partial<WheelSample> = {}) => ({ deltaX, deltaY, ...more });

// In the first case the sums are 15, 30 and 45 px: the second sample passes the 16 px axis lock,
// the third passes the 40 px of travel, and the fourth finds the swipe latched.
test.each([
  {
    rule: 'moves one area per swipe, however long it is',
    samples: [move(15, 0), move(15, 0), move(15, 0), move(90, 0)],
    captured: [false, true, true, true],
    directions: [null, null, 'next', null],
  },
  {
    rule: 'ignores diagonal scrolling',
    samples: [move(10, 9), move(10, 9), move(10, 9), move(90, 0)],
    captured: [false, false, false, false],
    directions: [null, null, null, null],
  },
  {
    rule: 'starts again after a pause',
    samples: [move(-50, 0), move(-50, 0, { timestampMs: 900 })],
    captured: [true, true],
    directions: ['previous', 'previous'],
  },
  {
    rule: 'ignores a wheel that counts in lines',
    samples: [move(60, 0, { deltaMode: 1 })],
    captured: [false],
    directions: [null],
  },
])('$rule', ({ samples, captured, directions }) => {
  let state = newSwipeGesture();
  const steps = samples.map((sample, index) => {
    // Samples are 16 ms apart, well within one gesture. The spread comes last, so a sample's own
    // time or mode wins.
    const step = advanceSwipeGesture(state, { deltaMode: 0, timestampMs: index * 16, ...sample });
    state = step.state;
    return step;
  });
  expect(steps.map(({ capture }) => capture)).toEqual(captured);
  expect(steps.map(({ direction }) => direction)).toEqual(directions);
});
