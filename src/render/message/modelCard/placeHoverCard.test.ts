/*
 * Checks where a card of 300 by 260 pixels lands in a window, using plain rectangles instead of
 * page elements. Each row changes the trigger or its surroundings and expects an exact position.
 */
import { expect, test } from 'vitest';
import { placeHoverCard } from './placeHoverCard';

const rect = (left: number, top: number, width: number, height: number) => ({
  left,
  top,
  right: left + width,
  bottom: top + height,
});
const viewport = { width: 1000, height: 800 };
const card = { cardWidth: 300, cardHeight: 260, viewport };

// With the default gap of 4 and margin of 8, the card above the trigger starts at 700 - 260 - 4 =
// 436. At the right edge, left is limited to 1000 - 8 - 300 = 692.
test.each([
  ['below its trigger', { triggerRect: rect(100, 100, 80, 20) }, { top: 124, left: 100 }],
  ['above it at the bottom edge', { triggerRect: rect(100, 700, 80, 20) }, { top: 436, left: 100 }],
  ['inside the window at the right edge', { triggerRect: rect(900, 100, 80, 20) }, { top: 124, left: 692 }],
  [
    'also below the avatar beside the trigger',
    { triggerRect: rect(100, 100, 80, 20), protectedRects: [rect(60, 98, 28, 28)] },
    { top: 130, left: 100 },
  ],
  [
    'inside the main column',
    { triggerRect: rect(310, 100, 80, 20), boundaryRect: rect(300, 0, 400, 800) },
    { top: 124, left: 310 },
  ],
  [
    'beside the trigger if there is no space above and below',
    { triggerRect: rect(100, 100, 80, 20), viewport: { width: 1000, height: 300 } },
    { top: 32, left: 184 },
  ],
  [
    'at the margin of a column that is too narrow',
    { triggerRect: rect(110, 100, 80, 20), boundaryRect: rect(100, 0, 200, 800) },
    { top: 124, left: 108 },
  ],
])('the card is %s', (_where, request, place) => {
  // The row is spread last, so its own viewport replaces the shared one.
  expect(placeHoverCard({ ...card, ...request })).toEqual(place);
});
