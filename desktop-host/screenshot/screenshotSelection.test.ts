/*
 * Checks how messages from the overlay are read and which images and labels are accepted. The
 * functions under test need no window or file, so each test passes values directly and compares
 * the result or the error.
 */
import { expect, test } from 'vitest';
import { encodePng } from '../platform/desktop/png';
import { toPngDataUrl, validateScreenshotPng } from './screenshotPng';
import { parseScreenshotSelection, sanitizeScreenshotLabels } from './screenshotSelection';

const DISPLAY = { width: 800, height: 600 };

// A cancellation wins over an invalid x, and a `dataUrl` key counts even if its value is
// undefined. The region may touch the edge: 300.5 + 499.5 is exactly 800.
test.each([
  { message: { cancelled: true, x: -1 }, parsed: { kind: 'cancelled' } },
  { message: { dataUrl: undefined, x: 0, y: 0, w: 9, h: 9 }, parsed: { kind: 'annotated', dataUrl: undefined } },
  {
    message: { x: 300.5, y: 0, w: 499.5, h: 600 },
    parsed: { kind: 'region', region: { x: 300.5, y: 0, width: 499.5, height: 600 } },
  },
])('reads $message', ({ message, parsed }) => {
  expect(parseScreenshotSelection(message, DISPLAY)).toEqual(parsed);
});

// The first region ends at 801, one unit too far. The text 'true' doesn't cancel, so that message
// is read as a region without coordinates.
test.each([
  { x: 301, y: 0, w: 500, h: 10 },
  { x: 0, y: 0, w: 0, h: 10 },
  { x: 0, y: -1, w: 10, h: 10 },
  { x: 0, y: 0, w: Number.NaN, h: 10 },
  { x: '0', y: 0, w: 10, h: 10 },
  { cancelled: 'true' },
])('refuses the region %o', (message) => {
  expect(() => parseScreenshotSelection(message, DISPLAY)).toThrow('outside the captured display');
});

test('accepts only valid PNGs up to the size of the display', async () => {
  const picture = toPngDataUrl(await encodePng({ width: 4, height: 3, pixels: Buffer.alloc(48) }));
  expect(toPngDataUrl(validateScreenshotPng(picture, { width: 4, height: 3 }))).toBe(picture);
  // With a height of 2, the valid picture of 3 rows is too large. The other values fail before
  // their size is read.
  for (const [value, refusal] of [
    [picture, 'dimensions exceed the captured display'],
    [undefined, 'must be a PNG data URL'],
    [picture.replace('image/png', 'image/jpeg'), 'must be a PNG data URL'],
    [`${picture.slice(0, -4)}!!!!`, 'invalid or too large'],
    [toPngDataUrl(Buffer.from('<svg xmlns="http://www.w3.org/2000/svg"/>')), 'not a supported PNG'],
  ] as const) {
    expect(() => validateScreenshotPng(value, { width: 4, height: 2 })).toThrow(refusal);
  }
});

test('passes on only the texts that the overlay uses', () => {
  expect(sanitizeScreenshotLabels({ undo: 'Annuler', redo: '', text: 3, title: 'x' })).toEqual({ undo: 'Annuler' });
  expect(sanitizeScreenshotLabels(undefined)).toBeUndefined();
});
