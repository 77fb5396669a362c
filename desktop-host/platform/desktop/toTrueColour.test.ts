import { expect, test } from 'vitest';
import { toTrueColour } from './toTrueColour';

test.each([
  {
    display: '16 bits per pixel and padded rows',
    masks: { blue_mask: 0x1f, green_mask: 0x7e0, red_mask: 0xf800 },
    pixels: '00f8 e007 1f00 0000  ffff 0000 1084 0000',
    expected: '0000ffff 00ff00ff ff0000ff  ffffffff 000000ff 848284ff',
  },
  {
    display: '10 bits per colour',
    masks: { blue_mask: 0x3ff, green_mask: 0xffc00, red_mask: 0x3ff00000 },
    pixels: '0000f03f 00fc0f00 ff030000  ffffff3f 00000000 00020820',
    expected: '0000ffff 00ff00ff ff0000ff  ffffffff 000000ff 808080ff',
  },
])('converts the pixels of a display with $display', ({ masks, pixels, expected }) => {
  const read = (hex: string) => Buffer.from(hex.replaceAll(' ', ''), 'hex');
  expect(toTrueColour(read(pixels), { width: 3, height: 2 }, masks)).toEqual(read(expected));
});
