/*
 * Checks in a real browser where `placeMenu` puts a menu and which side it reports. Each case goes
 * through `place`, which resets the one shared menu element, places it at an anchor that is only a
 * rectangle, and reads back where it was drawn. Without `height`, as in the first group, the side
 * depends on the measured menu. With it, as in the second, free space decides, and the menu also
 * gets a maximum height.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { type MenuPlacement, placeMenu } from './placeMenu';

const menu = document.createElement('div');

/** A button of 80 × 30 px. */
const button = (left: number, top: number) => ({ getBoundingClientRect: () => new DOMRect(left, top, 80, 30) });

beforeEach(async () => {
  // The expected positions are calculated from this window size, so they change with it.
  await page.viewport(1000, 700);
  document.body.append(menu);
});
afterEach(() => menu.remove());

async function place(anchor: ReturnType<typeof button>, placement: MenuPlacement, height: number) {
  // Replaces the whole inline style, so that no `max-height` or position of the previous case
  // remains.
  menu.style.cssText = `position: fixed; top: 0; left: 0; width: 200px; height: ${height}px`;
  const side = await placeMenu(anchor, menu, placement);
  const { left, top, bottom } = menu.getBoundingClientRect();
  return { side, left, top, bottom };
}

describe('a menu as high as its rows', () => {
  // At 650, a menu of 180 px has 700 - 680 - 4 - 8 = 8 px below and 638 px above, so it opens at
  // 650 - 4 - 180 = 466. In the corner it would start at 596, and moves up to 700 - 8 - 180 = 512.
  test.each([
    { rule: 'opens below its anchor', anchor: button(100, 100), at: { left: 100, top: 134 } },
    { rule: 'opens upwards near the bottom edge', anchor: button(100, 650), at: { left: 100, top: 466 } },
    { rule: 'opens below if "top" has no space', anchor: button(100, 50), side: 'top', at: { left: 100, top: 84 } },
    {
      rule: 'aligns with the right edge of its anchor',
      anchor: button(400, 100),
      align: 'end',
      at: { left: 280, top: 134 },
    },
    { rule: 'keeps the left margin', anchor: button(10, 100), align: 'end', at: { left: 8, top: 134 } },
    { rule: 'opens beside its row', anchor: button(100, 100), side: 'beside', at: { left: 186, top: 96 } },
    {
      rule: 'opens at the left of its row and moves up in the bottom right corner',
      anchor: button(900, 600),
      side: 'beside',
      at: { left: 694, top: 512 },
    },
    { rule: 'keeps the right margin', anchor: button(995, 20), at: { left: 792, top: 54 } },
    {
      rule: 'starts at the top margin if it fits neither above nor below',
      anchor: button(100, 300),
      height: 900,
      at: { left: 100, top: 8 },
    },
  ] as const)('$rule', async ({ anchor, at, ...rest }) => {
    // Here `height` is the menu's own height. It is kept out of `placement`, where `placeMenu`
    // would take it for the limits of a scrolling list.
    const { height = 180, ...placement } = rest as MenuPlacement & { height?: number };
    const gap = placement.side === 'beside' ? 6 : 4;
    expect(await place(anchor, { gap, ...placement }, height)).toMatchObject(at);
  });
});

describe('a menu whose list scrolls', () => {
  const height = { max: 460, min: 120, extraAbove: 48 };
  // At 350, the 336 px above are not more than 306 + 48, so the menu opens downwards. The short
  // list would fit into the 56 px below 600, but opens upwards because its length doesn't count.
  test.each([
    { rule: 'opens upwards near the bottom edge', top: 600, at: { side: 'top', bottom: 594 }, maxHeight: 460 },
    {
      rule: 'also does so with a short list',
      top: 600,
      listHeight: 50,
      at: { side: 'top', bottom: 594 },
      maxHeight: 460,
    },
    { rule: 'opens downwards near the top edge', top: 40, at: { side: 'bottom', top: 76 }, maxHeight: 460 },
    {
      rule: 'prefers downwards if there is little space on both sides',
      top: 350,
      at: { side: 'bottom', top: 386 },
      maxHeight: 306,
    },
    {
      rule: 'opens downwards if the space below is enough',
      top: 420,
      height: { max: 260, min: 140, enough: 230 },
      at: { side: 'bottom', top: 456 },
      maxHeight: 236,
    },
    {
      rule: 'opens on a fixed side regardless of the space',
      top: 600,
      isSideFixed: true,
      at: { side: 'bottom', top: 636 },
      maxHeight: 460,
    },
    {
      rule: 'grows upwards from the bottom edge of its row',
      top: 560,
      side: 'beside',
      align: 'end',
      at: { side: 'right', bottom: 594 },
      maxHeight: 460,
    },
    {
      rule: 'opens at the left of its row if there is no space at the right',
      left: 850,
      top: 560,
      side: 'beside',
      align: 'end',
      at: { side: 'left', left: 644, bottom: 594 },
      maxHeight: 460,
    },
    {
      rule: 'keeps its minimum height if there is little space',
      top: 60,
      side: 'beside',
      align: 'end',
      at: { side: 'right', top: 8 },
      maxHeight: 120,
    },
  ] as const)('$rule', async ({ top, at, maxHeight, ...rest }) => {
    const {
      listHeight = 900,
      left = 100,
      ...placement
    } = rest as MenuPlacement & Partial<Record<'listHeight' | 'left', number>>;
    expect(await place(button(left, top), { gap: 6, height, ...placement }, listHeight)).toMatchObject(at);
    // A list of 50 px is drawn no higher with a limit of 460 px, so only the style shows the
    // limit.
    expect(menu.style.maxHeight).toBe(`${maxHeight}px`);
  });
});
