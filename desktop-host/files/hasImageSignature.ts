const HEAD_LENGTH = 512;
const BMP_HEADER_SIZES = [12, 40, 52, 56, 108, 124];

/**
 * Magic numbers: returns whether a file begins like an image of the given type. The type that a page sends can't be
 * trusted.
 */
export function hasImageSignature(bytes: Buffer, mimeType: string): boolean {
  const head = bytes.subarray(0, HEAD_LENGTH);
  const text = (start: number, end: number) => head.toString('latin1', start, end);
  switch (mimeType) {
    case 'image/png':
      return text(0, 8) === '\x89PNG\r\n\x1a\n';
    case 'image/jpeg':
      return text(0, 3) === '\xff\xd8\xff';
    case 'image/gif':
      return ['GIF87a', 'GIF89a'].includes(text(0, 6));
    case 'image/webp':
      return text(0, 4) === 'RIFF' && text(8, 12) === 'WEBP' && ['VP8 ', 'VP8L', 'VP8X'].includes(text(12, 16));
    case 'image/bmp':
      return isBmp(head, bytes.length);
    case 'image/avif':
      return isAvif(head, bytes.length);
    default:
      return false;
  }
}

function isBmp(head: Buffer, length: number): boolean {
  if (head.length < 18 || head.toString('latin1', 0, 2) !== 'BM') return false;
  const fileSize = head.readUInt32LE(2);
  const pixelOffset = head.readUInt32LE(10);
  const headerSize = head.readUInt32LE(14);
  return (
    BMP_HEADER_SIZES.includes(headerSize) &&
    pixelOffset >= 14 + headerSize &&
    pixelOffset < length &&
    (fileSize === 0 || fileSize === length)
  );
}

/** The first box contains the main brand, a version, and then the compatible brands. */
function isAvif(head: Buffer, length: number): boolean {
  if (head.length < 16 || head.toString('latin1', 4, 8) !== 'ftyp') return false;
  const boxSize = head.readUInt32BE(0);
  if (boxSize < 16 || boxSize > length) return false;
  const end = Math.min(boxSize, head.length);
  for (let start = 8; start + 4 <= end; start += start === 8 ? 8 : 4) {
    if (['avif', 'avis'].includes(head.toString('latin1', start, start + 4))) return true;
  }
  return false;
}
