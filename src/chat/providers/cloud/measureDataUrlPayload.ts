/*
 * Works out how many bytes a data URL holds from its text alone. The header is checked first and
 * decides between base64, where the length gives the size, and percent encoding, where the bytes
 * are counted.
 */
import {
  base64DigitValue,
  DATA_URL_HEADER_MAX,
  hasBase64Parameter,
  utf8LengthUpTo,
} from '../../../foundation/attachments/attachmentLimits';

export const EXCEEDS_LIMIT_MESSAGE = 'Cloud attachment source exceeds the request byte limit';
export const EMPTY_SOURCE_MESSAGE = 'Cloud attachment source is empty';

const SCHEME_LENGTH = 'data:'.length;

/**
 * Returns the size of a data URL's content in bytes, without decoding it. Throws if it is malformed or over the limit.
 */
export function measureDataUrlPayload(url: string, limitBytes: number): number {
  const headerEnd = SCHEME_LENGTH + DATA_URL_HEADER_MAX;
  // Only the longest allowed header and its comma are searched, not a payload that may be huge.
  const comma = url.slice(0, headerEnd + 1).indexOf(',');
  if (!/^data:/i.test(url) || (comma < 0 && url.length <= headerEnd)) {
    throw new Error('Cloud attachment source is not a valid data URL');
  }
  if (comma < 0) throw new Error('Cloud attachment data URL metadata is too long');

  const payload = url.slice(comma + 1);
  if (payload === '') throw new Error(EMPTY_SOURCE_MESSAGE);
  const isBase64 = hasBase64Parameter(url.slice(SCHEME_LENGTH, comma));
  return isBase64 ? measureBase64(payload, limitBytes) : measurePercentEncoded(payload, limitBytes);
}

function measureBase64(payload: string, limitBytes: number): number {
  const malformed = new Error('Cloud attachment base64 payload is malformed');
  if (payload.length % 4 !== 0) throw malformed;
  const paddingLength = payload.endsWith('==') ? 2 : payload.endsWith('=') ? 1 : 0;
  // Four digits hold three bytes, less one for each padding sign: "TWE=" gives 3 - 1 = 2.
  const sizeBytes = (payload.length / 4) * 3 - paddingLength;
  // The length is enough for this check, so a text that is too large is never read.
  if (sizeBytes > limitBytes) throw new Error(EXCEEDS_LIMIT_MESSAGE);

  const digits = payload.slice(0, payload.length - paddingLength);
  // One padding sign leaves 2 bits of the last digit unused, and two leave 4. They must be zero:
  // "TQ==" passes, but "TR==" fails, because R is 17 and its lowest bit is set.
  const unusedBits = [0, 0b11, 0b1111][paddingLength] ?? 0;
  const hasStrayBits = (base64DigitValue(digits.slice(-1)) & unusedBits) !== 0;
  if (/[^A-Za-z\d+/]/.test(digits) || hasStrayBits) throw malformed;
  return sizeBytes;
}

function measurePercentEncoded(payload: string, limitBytes: number): number {
  if (/%(?![\da-f]{2})/i.test(payload)) throw new Error('Cloud attachment percent encoding is malformed');
  // Each escape stands for one byte, so "a%20b" is measured as "a.b", 3 bytes. Counting to one
  // above the limit is enough to tell that it is exceeded.
  const sizeBytes = utf8LengthUpTo(payload.replace(/%../g, '.'), limitBytes + 1);
  if (sizeBytes > limitBytes) throw new Error(EXCEEDS_LIMIT_MESSAGE);
  return sizeBytes;
}
