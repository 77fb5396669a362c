/*
 * Checks on which side of its trigger the menu opens and that it stays inside the window.
 */
import { expect, test } from 'vitest';
import { placeSelectMenu } from './placeSelectMenu';

const viewport = { width: 1000, height: 800 };

// The menu is 240 px wide and ends at the trigger's right edge: 900 - 240 = 660. A gap of 4 px
// gives 100 + 32 + 4 = 136 below, or 800 - 568 + 4 = 236 from the bottom.
test.each([
  { rule: 'goes below its trigger', top: 100, right: 900, place: { left: 660, top: 136, maxHeight: 260 } },
  { rule: 'goes up where there is more room', top: 568, right: 900, place: { left: 660, bottom: 236, maxHeight: 260 } },
  { rule: 'stays inside the window', top: 100, right: 100, place: { left: 8, top: 136, maxHeight: 260 } },
])('the menu of a select $rule', ({ top, right, place }) => {
  expect(placeSelectMenu({ top, bottom: top + 32, right }, 240, viewport)).toEqual(place);
});
