import { expect, test } from 'vitest';
import { type PopoverPlacement, placePopover } from './placePopover';

const WINDOW = { width: 1000, height: 700 };
const MENU = { width: 200, height: 180 };
const button = (left: number, top: number) => ({ left, top, right: left + 80, bottom: top + 30 });

test.each([
  { rule: 'hangs below its anchor', anchor: button(100, 100), at: { left: 100, top: 134 } },
  { rule: 'opens upwards near the bottom edge', anchor: button(100, 650), at: { left: 100, top: 466 } },
  { rule: 'goes below when "top" has no room', anchor: button(100, 50), placement: 'top', at: { left: 100, top: 84 } },
  { rule: 'meets the right edge of its anchor', anchor: button(400, 100), align: 'end', at: { left: 280, top: 134 } },
  { rule: 'keeps the left margin', anchor: button(10, 100), align: 'end', at: { left: 8, top: 134 } },
  { rule: 'stands beside its row', anchor: button(100, 100), placement: 'beside', at: { left: 186, top: 96 } },
  {
    rule: 'moves up and to the left in the last corner',
    anchor: button(900, 600),
    placement: 'beside',
    at: { left: 694, top: 512 },
  },
  {
    rule: 'keeps the right margin',
    anchor: { left: 995, right: 995, top: 50, bottom: 50 },
    at: { left: 792, top: 54 },
  },
  {
    rule: 'starts at the margin when it fits nowhere',
    anchor: button(100, 300),
    menu: { width: 200, height: 900 },
    at: { left: 100, top: 8 },
  },
] as const)('a menu $rule', ({ anchor, at, ...rest }) => {
  const {
    menu = MENU,
    placement = 'bottom',
    align = 'start',
  } = rest as {
    menu?: typeof MENU;
    placement?: PopoverPlacement;
    align?: 'start' | 'end';
  };
  expect(placePopover(anchor, menu, WINDOW, placement, align)).toEqual(at);
});
