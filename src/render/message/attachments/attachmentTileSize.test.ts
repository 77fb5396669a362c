/*
 * Checks tile sizes for one and for several images, including sizes that are missing or zero.
 */
import { expect, test } from 'vitest';
import { attachmentTileSize } from './attachmentTileSize';

// For 1000 × 4000 the height decides: 144 / 4000 = 0.036, which makes the width 36.
test.each([
  [{ width: 4000, height: 3000 }, 1, { width: 192, height: 144 }],
  [{ width: 4000, height: 3000 }, 2, { width: 112, height: 84 }],
  [{ width: 100, height: 50 }, 1, { width: 100, height: 50 }],
  [{ width: 1000, height: 4000 }, 1, { width: 36, height: 144 }],
  [{ width: 0, height: 10 }, 1, { width: 192, height: 144 }],
  [{}, 3, { width: 112, height: 112 }],
])('an image of %j among %i has a tile of %j', (image, imageCount, tile) => {
  expect(attachmentTileSize(image, imageCount)).toEqual(tile);
});
