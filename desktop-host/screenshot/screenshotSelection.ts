/*
 * Turns untyped messages from the overlay and labels from the caller into values that the host can
 * use. A malformed selection throws, while unusable labels are just left out.
 */
import type { ScreenshotLabels } from '../../common/bridge/payloads';
import { fieldsOf, isJsonObject } from '../../common/jsonObject';
import type { Rectangle } from '../platform/platform';

/** The user's decision in the overlay. The region is in CSS pixels, from the corner of the display. */
type ParsedSelection =
  { kind: 'cancelled' } | { kind: 'annotated'; dataUrl: unknown } | { kind: 'region'; region: Rectangle };

export const SCREENSHOT_LABEL_KEYS: readonly (keyof ScreenshotLabels)[] = [
  'rectangle',
  'text',
  'undo',
  'redo',
  'download',
  'cancel',
  'confirm',
  'copyColorHint',
  'copied',
];

export function parseScreenshotSelection(
  message: unknown,
  display: Pick<Rectangle, 'width' | 'height'>,
): ParsedSelection {
  if (!isJsonObject(message)) throw new TypeError('Screenshot selection must be an object');
  if (message.cancelled === true) return { kind: 'cancelled' };
  // The key alone decides, and the image isn't checked here. The caller must validate `dataUrl`
  // before using it.
  if ('dataUrl' in message) return { kind: 'annotated', dataUrl: message.dataUrl };

  // Anything but a finite number becomes -1, which the range check below refuses in each of the
  // four places.
  const [x, y, width, height] = [message.x, message.y, message.w, message.h].map((it) =>
    typeof it === 'number' && Number.isFinite(it) ? it : -1,
  ) as [number, number, number, number];
  // The far edge is included: on a display 800 wide, x 700 with width 100 fits, but x 701 doesn't.
  const isInside =
    x >= 0 && y >= 0 && width > 0 && height > 0 && x + width <= display.width && y + height <= display.height;
  if (!isInside) throw new TypeError('Screenshot selection is outside the captured display');
  return { kind: 'region', region: { x, y, width, height } };
}

/** Returns the labels that the overlay uses, or undefined if the caller has sent none. */
export function sanitizeScreenshotLabels(labels: unknown): Partial<ScreenshotLabels> | undefined {
  if (!isJsonObject(labels)) return undefined;
  const texts = SCREENSHOT_LABEL_KEYS.map((key) => [key, fieldsOf(labels)[key]] as const);
  // An object without any usable text gives an empty object, not undefined.
  return Object.fromEntries(texts.filter(([, text]) => typeof text === 'string' && text !== ''));
}
