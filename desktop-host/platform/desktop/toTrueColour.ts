/** Which bits of a pixel hold each colour. */
export interface ColourMasks {
  blue_mask: number;
  green_mask: number;
  red_mask: number;
}

/**
 * Converts the pixels of any display to those of a `Picture`. Most displays already have this format, but remote
 * desktops often have 16 bits per pixel, and some good monitors 10 bits per colour.
 */
export function toTrueColour(
  pixels: Buffer,
  { width, height }: { width: number; height: number },
  { blue_mask, green_mask, red_mask }: ColourMasks,
): Buffer {
  if (blue_mask === 0xff && green_mask === 0xff00 && red_mask === 0xff0000) return pixels;
  // Each row is padded to a multiple of four bytes.
  const rowLength = pixels.length / height;
  const pixelLength = rowLength >= width * 4 ? 4 : 2;
  const colours = [blue_mask, green_mask, red_mask].map((mask) => {
    const shift = 31 - Math.clz32(mask & -mask);
    return { mask, shift, scale: 255 / (mask >>> shift) };
  });
  const converted = Buffer.alloc(width * height * 4, 255);
  for (let y = 0, to = 0; y < height; y++) {
    for (let x = 0; x < width; x++, to += 4) {
      const at = y * rowLength + x * pixelLength;
      const pixel = pixelLength === 4 ? pixels.readUInt32LE(at) : pixels.readUInt16LE(at);
      for (const [index, { mask, shift, scale }] of colours.entries()) {
        converted[to + index] = Math.round(((pixel & mask) >>> shift) * scale);
      }
    }
  }
  return converted;
}
