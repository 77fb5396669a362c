import { describe, expect, test } from 'vitest';
import { placeMainMenu, placeSubmenu } from './placeModelMenu';

const WINDOW = { width: 1200, height: 800 };
const trigger = (top: number, left = 100) => ({ top, bottom: top + 28, left, right: left + 120 });

describe('the main menu', () => {
  test.each([
    {
      rule: 'opens upward near the lower edge',
      at: trigger(700),
      expected: { bottom: 106, left: 100, maxHeight: 460 },
    },
    { rule: 'opens downward at the top', at: trigger(40), expected: { top: 74, left: 100, maxHeight: 460 } },
    {
      rule: 'prefers downward when both are tight',
      at: trigger(398),
      expected: { top: 432, left: 100, maxHeight: 360 },
    },
    { rule: 'stays inside the window', at: trigger(40, 1100), expected: { top: 74, left: 892, maxHeight: 460 } },
  ])('$rule', ({ at, expected }) => {
    expect(placeMainMenu(at, WINDOW, { maxHeight: 460 })).toEqual(expected);
  });

  test('opens where it is told to, whatever the room', () => {
    const place = placeMainMenu(trigger(700), WINDOW, { maxHeight: 460, forceDirection: 'down', align: 'end' });
    expect(place).toEqual({ top: 734, right: 980, maxHeight: 460 });
  });
});

test.each([
  { side: 'right', menuLeft: 100, left: 308 },
  { side: 'left', menuLeft: 900, left: 638 },
])('a submenu opens to the $side of a menu at $menuLeft px', ({ side, menuLeft, left }) => {
  const menu = { top: 200, bottom: 600, left: menuLeft, right: menuLeft + 210 };
  const row = { top: 560, bottom: 592, left: menuLeft, right: menuLeft + 210 };
  expect(placeSubmenu(menu, row, WINDOW, { width: 264, maxHeight: 460 })).toEqual({
    side,
    left,
    bottom: 204,
    maxHeight: 460,
  });
});
