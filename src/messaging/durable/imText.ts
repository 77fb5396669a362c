import { sha256 } from '../../foundation/digests';
import type { ImContent } from '../wire/imContent';
import { countCodePoints } from '../wire/wireRules';

export const IM_TEXT_MAX_CODE_POINTS = 4096;
const TITLE_MAX_CODE_POINTS = 128;

export function isValidImText(text: string): boolean {
  const length = countCodePoints(text);
  return length >= 1 && length <= IM_TEXT_MAX_CODE_POINTS;
}

/** Returns the content of a typed message: a single part without formatting. */
export function createImTextContent(text: string, partId: string): ImContent {
  if (!isValidImText(text)) throw new RangeError('Messages text must contain 1-4096 code points.');
  const part = { id: partId, type: 'rich_text', version: 1, fallback: text, payload: { text, entities: [] } };
  return { schema_version: 1, fallback_text: text, parts: [part] };
}

/** Returns null for a title that would be invisible, or could garble the text around it. */
export function normalizeImGroupTitle(text: string): string | null {
  const title = text.trim().normalize('NFC');
  const length = countCodePoints(title);
  if (length < 1 || length > TITLE_MAX_CODE_POINTS) return null;
  // Joiners are allowed, because emoji and some scripts need them.
  if (/\p{Cc}/u.test(title) || /\p{Cf}/u.test(title.replace(/[\u200C\u200D]/g, ''))) return null;
  return /[\p{L}\p{N}\p{P}\p{S}]/u.test(title) ? title : null;
}

/** Returns the same UUID (version 8) for the same text, so that a repeated command has the same id. */
export async function deterministicUuid(text: string): Promise<string> {
  const bytes = (await sha256(text)).slice(0, 16);
  bytes[6] = ((bytes[6] ?? 0) & 0x0f) | 0x80;
  bytes[8] = ((bytes[8] ?? 0) & 0x3f) | 0x80;
  const hex = Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');
  return hex.replace(/^(.{8})(.{4})(.{4})(.{4})(.{12})$/, '$1-$2-$3-$4-$5');
}

export function deterministicImCommandId(scope: string, kind: string, payload: unknown[]): Promise<string> {
  return deterministicUuid(`${scope}|${kind}|${JSON.stringify(payload)}`);
}
