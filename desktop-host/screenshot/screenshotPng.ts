import type { Rectangle } from '../platform/platform';

export type Size = Pick<Rectangle, 'width' | 'height'>;

export const MAX_SCREENSHOT_PNG_BYTES = 50 * 1024 * 1024;
const PREFIX = 'data:image/png;base64,';
const MAX_BASE64_LENGTH = Math.ceil(MAX_SCREENSHOT_PNG_BYTES / 3) * 4;
/** The signature of the format, the length of the first chunk and its name. */
const PNG_START = Buffer.from('89504e470d0a1a0a0000000d49484452', 'hex');
const PNG_MIN_BYTES = 24;

export function toPngDataUrl(bytes: Buffer): string {
  return PREFIX + bytes.toString('base64');
}

/** The file must begin with the header of a PNG. */
export function readPngSize(file: Buffer): Size {
  return { width: file.readUInt32BE(16), height: file.readUInt32BE(20) };
}

/** Returns the bytes of a PNG data URL. Throws if the image is larger than the screenshot. */
export function validateScreenshotPng(value: unknown, screenshot: Size): Buffer {
  const bytes = decodePngDataUrl(value);
  if (bytes.length < PNG_MIN_BYTES || !bytes.subarray(0, PNG_START.length).equals(PNG_START)) {
    throw new TypeError('Screenshot data is not a supported PNG');
  }
  const { width, height } = readPngSize(bytes);
  if (width === 0 || height === 0 || width > screenshot.width || height > screenshot.height) {
    throw new TypeError('Screenshot PNG dimensions exceed the captured display');
  }
  return bytes;
}

function decodePngDataUrl(value: unknown): Buffer {
  if (typeof value !== 'string' || !value.startsWith(PREFIX)) {
    throw new TypeError('Screenshot image must be a PNG data URL');
  }
  const { length } = value;
  const base64Length = length - PREFIX.length;
  const isPossible = base64Length > 0 && base64Length <= MAX_BASE64_LENGTH && base64Length % 4 === 0;
  // Node.js ignores invalid base64 characters. So the text is valid only if the number of bytes matches its length.
  const bytes = isPossible ? Buffer.from(value.slice(PREFIX.length), 'base64') : Buffer.alloc(0);
  const padding = value.endsWith('==') ? 2 : Number(value.endsWith('='));
  if (
    bytes.length === 0 ||
    bytes.length > MAX_SCREENSHOT_PNG_BYTES ||
    bytes.length !== (base64Length / 4) * 3 - padding
  ) {
    throw new TypeError('Screenshot PNG data is invalid or too large');
  }
  return bytes;
}
