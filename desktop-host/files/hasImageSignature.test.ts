/*
 * Checks `hasImageSignature` with small buffers that have only the bytes it reads, not complete
 * images. Most refused cases differ from an accepted one in a single detail.
 */
import { expect, test } from 'vitest';
import { hasImageSignature } from './hasImageSignature';

/**
 * Latin-1 turns each character into one byte, so `\x89` stays a single byte. In UTF-8 it would
 * become two.
 */
const latin1 = (text: string) => Buffer.from(text, 'latin1');

/**
 * The default offset of 54 is the smallest allowed: 14 bytes of file header and 40 of the second
 * header. So 53 is refused, and so is 60, the length of the file.
 */
function bmp({ fileSize = 60, pixelOffset = 54, headerSize = 40 } = {}): Buffer {
  const bytes = Buffer.alloc(60);
  bytes.write('BM');
  bytes.writeUInt32LE(fileSize, 2);
  bytes.writeUInt32LE(pixelOffset, 10);
  bytes.writeUInt32LE(headerSize, 14);
  return bytes;
}

/**
 * The size counts itself, `ftyp` and the brands, but not the eight bytes after the box. With
 * `mif1`, four zero bytes, `miaf` and `avif` it is 24. A size of 20 ends the box just before
 * `avif`.
 */
function avif(brands: string, boxSize = 8 + brands.length): Buffer {
  const size = Buffer.alloc(4);
  size.writeUInt32BE(boxSize);
  return Buffer.concat([size, latin1(`ftyp${brands}`), Buffer.alloc(8)]);
}

test.each([
  ['a PNG', 'image/png', latin1('\x89PNG\r\n\x1a\n'), true],
  ['a PNG whose line ends were changed', 'image/png', latin1('\x89PNG\n\x1a\n\n'), false],
  ['a JPEG', 'image/jpeg', latin1('\xff\xd8\xff'), true],
  ['a GIF', 'image/gif', latin1('GIF89a'), true],
  ['a WebP', 'image/webp', latin1('RIFF\0\0\0\0WEBPVP8X'), true],
  ['another RIFF file', 'image/webp', latin1('RIFF\0\0\0\0WAVEfmt '), false],
  ['a bitmap', 'image/bmp', bmp(), true],
  ['a bitmap without its size', 'image/bmp', bmp({ fileSize: 0 }), true],
  ['a bitmap with a wrong size', 'image/bmp', bmp({ fileSize: 61 }), false],
  ['a bitmap whose pixels start in its header', 'image/bmp', bmp({ pixelOffset: 53 }), false],
  ['a bitmap whose pixels start outside the file', 'image/bmp', bmp({ pixelOffset: 60 }), false],
  ['an AVIF', 'image/avif', avif('avif\0\0\0\0'), true],
  ['an AVIF by its second compatible brand', 'image/avif', avif('mif1\0\0\0\0miafavif'), true],
  ['a HEIC', 'image/avif', avif('heic\0\0\0\0mif1heic'), false],
  ['a brand outside its box', 'image/avif', avif('mif1\0\0\0\0miafavif', 20), false],
  ['a box larger than the file', 'image/avif', avif('avif\0\0\0\0', 900), false],
  ['an SVG', 'image/svg+xml', latin1('<svg>'), false],
])('%s as %s', (_name, mimeType, bytes, isAccepted) => {
  expect(hasImageSignature(bytes, mimeType)).toBe(isAccepted);
});
