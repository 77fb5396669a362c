import { nextTask } from '../async/nextTask';
import { createRandomId } from '../ids';

/**
 * In characters. A string of this length takes a few milliseconds to encode, and several times that on a busy machine.
 */
const PIECE_LENGTH = 256 * 1024;

/**
 * Encodes the body of a request as JSON. A file in the body would block the page for seconds if it were encoded at
 * once, so long strings are encoded in pieces, with pauses for other work.
 */
export async function encodeJson(value: unknown): Promise<string | Blob> {
  const longTexts: string[] = [];
  const mark = createRandomId();
  const json = JSON.stringify(value, (_key, field) => {
    if (typeof field !== 'string' || field.length <= PIECE_LENGTH) return field;
    longTexts.push(field);
    return mark;
  });
  if (longTexts.length === 0) return json;

  const [start = '', ...rest] = json.split(mark);
  const parts: BlobPart[] = [start];
  for (const [index, text] of longTexts.entries()) parts.push(...(await encodeText(text)), rest[index] ?? '');
  return new Blob(parts);
}

async function encodeText(text: string): Promise<Blob[]> {
  const pieces: Blob[] = [];
  for (let start = 0; start < text.length; start += PIECE_LENGTH) {
    pieces.push(new Blob([JSON.stringify(text.slice(start, start + PIECE_LENGTH)).slice(1, -1)]));
    await nextTask();
  }
  return pieces;
}
