/*
 * Turns the unknown payloads of the save channels into typed values, or throws before anything
 * else happens with them. Both validators check the content first and then share one check of the
 * suggested file name, which must have an extension that the caller allows.
 */
import { isJsonObject } from '../../common/jsonObject';
import { fileExtensionOf, validateTempFileName } from './tempFilePayload';

interface SaveRule {
  maxBytes: number;
  extensions: readonly string[];
  kind?: string;
}

export function validateSavePayload(payload: unknown, rule: SaveRule): { bytes: Buffer; defaultFileName: string } {
  if (!isJsonObject(payload)) throw new Error('Save payload must be an object');
  const { buffer, kind, defaultFileName } = payload;
  if (!Buffer.isBuffer(buffer) || buffer.length === 0 || buffer.length > rule.maxBytes) {
    throw new Error('Save payload bytes are invalid');
  }
  // A rule without a kind accepts a payload with any kind or none.
  if (rule.kind !== undefined && kind !== rule.kind) throw new Error('Save payload kind is invalid');
  return { bytes: buffer, defaultFileName: validateSaveFileName(defaultFileName, rule.extensions) };
}

export function validatePdfSavePayload(payload: unknown, maxBytes: number): { html: string; defaultFileName: string } {
  if (!isJsonObject(payload)) throw new Error('PDF save payload must be an object');
  const { html, defaultFileName } = payload;
  // The limit counts UTF-8 bytes, not characters: "é" has a length of 1 but counts as 2.
  if (typeof html !== 'string' || html === '' || Buffer.byteLength(html) > maxBytes) {
    throw new Error('PDF save HTML is invalid');
  }
  return { html, defaultFileName: validateSaveFileName(defaultFileName, ['pdf']) };
}

function validateSaveFileName(value: unknown, extensions: readonly string[]): string {
  const name = validateTempFileName(value);
  // The extension arrives in lower case, so "cat.PNG" passes for "png". The allowed extensions
  // must therefore be in lower case too.
  if (!extensions.includes(fileExtensionOf(name))) throw new Error('Save filename extension is invalid');
  return name;
}
