import { expect, test } from 'vitest';
import { dashLook, pointerPosition } from './indexWave';

const box = (top: number, bottom: number) => ({ top, bottom, left: 0, right: 32 });
/** Ten rows of 13 pixels. The area shows those between 100 and 200. */
const positionAt = (y: number, first = 100) =>
  pointerPosition({ x: 5, y }, box(100, 200), box(first, first + 13), box(first + 117, first + 130), 10);

test.each([
  { y: 106.5, position: 0 },
  { y: 113, position: 0.5 },
  { y: 100, position: 0 },
  { y: 99, position: null, why: 'the area ends here' },
  { y: 126, first: 130, position: 0, why: 'a little beside the rows still counts' },
  { y: 125, first: 130, position: null, why: 'five pixels do not' },
  { y: Number.NaN, position: null },
])('the pointer at $y is at row $position', ({ y, first, position }) => {
  expect(positionAt(y, first)).toBe(position);
});

test('the dash under the pointer is the longest, and its neighbours get shorter like a wave', () => {
  const widths = [0, 1, 2, 3, 9].map((row) => dashLook(row, 1, false).width);
  expect(widths).toEqual([21, 24, 21, 14.6, 6]);
  expect(dashLook(4, null, true)).toEqual({ width: 6, opacity: 0.78 });
});
