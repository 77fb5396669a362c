import { promisify } from 'node:util';
import { crc32, deflate, inflateSync } from 'node:zlib';
import type { Rectangle } from '../platform';

export interface Picture {
  width: number;
  height: number;
  /** Blue, green, red and alpha of each pixel, as displays have them, row after row. */
  pixels: Buffer;
}

const SIGNATURE = Buffer.from([137, 80, 78, 71, 13, 10, 26, 10]);
const RGB = 2;
const RGBA = 6;

/** Decodes the PNGs of the browser and our own: eight bits for each of three or four channels, not interlaced. */
export function decodePng(file: Buffer): Picture {
  const width = file.readUInt32BE(16);
  const height = file.readUInt32BE(20);
  const [bits, colourType, , , isInterlaced] = file.subarray(24, 29);
  if (bits !== 8 || isInterlaced || (colourType !== RGB && colourType !== RGBA)) {
    throw new Error('This kind of PNG is not supported');
  }
  const channels = colourType === RGBA ? 4 : 3;
  const rows = removeFilters(inflateSync(Buffer.concat(dataChunks(file))), width * channels, height, channels);
  const pixels = Buffer.alloc(width * height * 4);
  for (let from = 0, to = 0; to < pixels.length; from += channels, to += 4) {
    pixels[to] = rows[from + 2] as number;
    pixels[to + 1] = rows[from + 1] as number;
    pixels[to + 2] = rows[from] as number;
    pixels[to + 3] = channels === 4 ? (rows[from + 3] as number) : 255;
  }
  return { width, height, pixels };
}

/** Encodes a picture without its transparency. */
export async function encodePng({ width, height, pixels }: Picture): Promise<Buffer> {
  const rows = Buffer.alloc((width * 3 + 1) * height);
  for (let y = 0, from = 0, to = 0; y < height; y++) {
    to++; // no filter in this row
    for (let x = 0; x < width; x++, from += 4) {
      rows[to++] = pixels[from + 2] as number;
      rows[to++] = pixels[from + 1] as number;
      rows[to++] = pixels[from] as number;
    }
  }
  const header = Buffer.alloc(13);
  header.writeUInt32BE(width, 0);
  header.writeUInt32BE(height, 4);
  header.set([8, RGB], 8);
  const data = await promisify<Buffer, object, Buffer>(deflate)(rows, { level: 1 });
  return Buffer.concat([SIGNATURE, chunk('IHDR', header), chunk('IDAT', data), chunk('IEND', Buffer.alloc(0))]);
}

export function cropPicture({ width, pixels }: Picture, area: Rectangle): Picture {
  const rows = Array.from({ length: area.height }, (_, row) => {
    const start = ((area.y + row) * width + area.x) * 4;
    return pixels.subarray(start, start + area.width * 4);
  });
  return { width: area.width, height: area.height, pixels: Buffer.concat(rows) };
}

function dataChunks(file: Buffer): Buffer[] {
  const parts: Buffer[] = [];
  for (let at = SIGNATURE.length; at < file.length; ) {
    const length = file.readUInt32BE(at);
    if (file.toString('latin1', at + 4, at + 8) === 'IDAT') parts.push(file.subarray(at + 8, at + 8 + length));
    at += length + 12;
  }
  return parts;
}

/**
 * Restores the bytes of all rows. Each row begins with its filter type: how its bytes were predicted from their
 * neighbours.
 */
function removeFilters(data: Buffer, rowLength: number, height: number, channels: number): Buffer {
  const rows = Buffer.alloc(rowLength * height);
  for (let y = 0; y < height; y++) {
    const filter = data[y * (rowLength + 1)] as number;
    const source = y * (rowLength + 1) + 1;
    const row = y * rowLength;
    if (filter === 0) {
      data.copy(rows, row, source, source + rowLength);
      continue;
    }
    for (let x = 0; x < rowLength; x++) {
      const left = x < channels ? 0 : (rows[row + x - channels] as number);
      const above = y === 0 ? 0 : (rows[row - rowLength + x] as number);
      let guess = left;
      if (filter === 2) guess = above;
      else if (filter === 3) guess = (left + above) >> 1;
      else if (filter === 4) {
        const corner = x < channels || y === 0 ? 0 : (rows[row - rowLength + x - channels] as number);
        guess = nearestOf(left, above, corner);
      }
      rows[row + x] = (data[source + x] as number) + guess;
    }
  }
  return rows;
}

/** Paeth predictor: returns the neighbour that is nearest to `left + above - corner`. */
function nearestOf(left: number, above: number, corner: number): number {
  const toLeft = Math.abs(above - corner);
  const toAbove = Math.abs(left - corner);
  const toCorner = Math.abs(left + above - 2 * corner);
  if (toLeft <= toAbove && toLeft <= toCorner) return left;
  return toAbove <= toCorner ? above : corner;
}

function chunk(type: string, data: Buffer): Buffer {
  const content = Buffer.concat([Buffer.from(type), data]);
  const length = Buffer.alloc(4);
  length.writeUInt32BE(data.length);
  const sum = Buffer.alloc(4);
  sum.writeUInt32BE(crc32(content));
  return Buffer.concat([length, content, sum]);
}
